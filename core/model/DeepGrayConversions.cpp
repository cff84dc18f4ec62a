/*
 * Converts rows between deep grey and other models, one row at a time. Each constructor hands the
 * rows to ConversionFilter, reads what it needs from the input's model and calls start with the
 * model to deliver; convertRow then works on raw bytes. The four classes from grey choose the
 * pixel format by their stored target, which has to agree with the model that was given to start.
 * The four classes to grey weigh the colours, with red found by the input's channel order.
 */
#include "core/model/DeepGrayConversions.h"

#include <memory>
#include <type_traits>

#include "core/model/PixelRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Floats = PixelRows::Samples<float>;
using Halves = PixelRows::Samples<half>;

/// The model that rows of deep grey become.
std::unique_ptr<DataModel> targetModel(Attributes::DataModelType target,
                                       DataModel const& source) {
  // The cases here and in the convertRow methods belong together: a target that falls to the
  // default here is announced as 8-bit grey, so its rows must be written with one byte per pixel.
  switch (target) {
    case Attributes::TypeRgb:
      return std::make_unique<RgbModel>(24);
    case Attributes::TypeRgb16i:
      return std::make_unique<RgbModel16i>(48);
    case Attributes::TypeRgb16f:
      return std::make_unique<RgbModel16f>(48);
    case Attributes::TypeRgb32f:
      return std::make_unique<RgbModel32f>(96);
    case Attributes::TypeRgbGray16f:
      return std::make_unique<RgbGrayModel16f>();
    case Attributes::TypeRgbGray32f:
      return std::make_unique<RgbGrayModel32f>();
    case Attributes::TypeRgbGray32i:
      // Samples are copied as numbers, so the 32-bit model has to carry on the source's sign and
      // bits used, or a later scaling to bytes would take the wrong number for white.
      return std::make_unique<RgbGrayModel32i>(DataModel::isSigned(source.dataType())
                                                   ? Attributes::DataSigned
                                                   : Attributes::DataUnsigned,
                                               source.bitsUsedPerPixel());
    default:
      return std::make_unique<RgbGrayModel>();
  }
}

/// The largest number of so many bits becomes 255.
template <typename Number>
Number byteOf(Number sample, int bits) {
  Number const scaled = sample * 255;
  // The shifts below are too coarse for few bits: 15 of 4 bits would give (3825 + 239 + 1) >> 4 =
  // 254, where the division gives 255.
  if (bits < 8) return scaled / ((Number(1) << bits) - 1);
  // Divides by 2^bits - 1 without a division. The largest 12-bit sample, 4095, gives 1044225 + 254
  // + 1 = 1044480, and shifted by 12 that is 255. `Number` must hold 255 times the sample and a
  // little more.
  return (scaled + (scaled >> bits) + 1) >> bits;
}

/// 8-bit grey or RGB rows of samples that `byte` scales to 0 to 255.
template <typename Sample, typename Byte>
void convertToBytes(std::uint8_t const* in, std::uint8_t* out, int width,
                    Attributes::DataModelType target, Byte byte) {
  if (target == Attributes::TypeRgb)
    PixelRows::convert<Sample, std::uint32_t>(in, out, width, [=](Sample sample) {
      // Repeats the byte in the three colours and sets alpha: 0x80 becomes 0xFF808080. Since the
      // colours are equal, the channel order makes no difference.
      return std::uint32_t(byte(sample)) * 0x010101 | 0xFF000000;
    });
  else
    PixelRows::convert<Sample, std::uint8_t>(
        in, out, width, [=](Sample sample) { return std::uint8_t(byte(sample)); });
}

/// Calls with the bits used, as a constant where they are all: then most of the scaling
/// falls away.
template <int all, typename Call>
void withBits(int bitsUsed, Call call) {
  // The two branches pass different types, an integral_constant and an int, so `call` has to be
  // generic.
  if (bitsUsed == all)
    call(std::integral_constant<int, all>());
  else
    call(bitsUsed);
}

template <typename Sample, typename Bits>
void convertGray16i(std::uint8_t const* in, std::uint8_t* out, int width,
                    Attributes::DataModelType target, Bits bitsUsed) {
  // Below black is black, and beyond the bits used is white.
  auto const shade = [white = std::uint16_t((1 << bitsUsed) - 1)](Sample sample) {
    // The negative part must go before the cast: -5 cast to 16 bits would be 65531 and end up
    // white. With 12 bits used, white is 4095, so 5000 becomes 4095.
    return std::min(std::uint16_t(std::max<Sample>(sample, 0)), white);
  };
  switch (target) {
    case Attributes::TypeRgb16i:
      // Colours are no quantities: the largest number becomes white.
      return PixelRows::convert<Sample, std::uint64_t>(
          in, out, width, [=](Sample sample) {
            // Clamping comes first, so the product below stays within 32 bits; at most it is 65535
            // * 65535. With 12 bits used, 2048 becomes 2048 * 65535 / 4095 = 32775.
            std::uint32_t const gray = shade(sample);
            std::uint32_t const wide =
                bitsUsed == 16 ? gray : gray * 65535 / ((1u << bitsUsed) - 1);
            // The factor puts the same 16 bits into the three lower samples, and the mask makes
            // the fourth, alpha, opaque.
            return wide * std::uint64_t(0x000100010001) | 0xFFFF000000000000;
          });
    // This target and the next two take the number as it is, neither clamped to the bits used nor
    // scaled: 4095 becomes 4095.0, and -5 stays -5.
    case Attributes::TypeRgbGray16f:
      return PixelRows::convertToHalves<Sample, float>(
          in, out, width, [](Sample sample) { return float(sample); });
    case Attributes::TypeRgbGray32f:
      return PixelRows::convert<Sample, float>(
          in, out, width, [](Sample sample) { return float(sample); });
    case Attributes::TypeRgbGray32i:
      return PixelRows::convert<Sample, std::int32_t>(
          in, out, width, [](Sample sample) { return std::int32_t(sample); });
    default:
      return convertToBytes<Sample>(in, out, width, target, [=](Sample sample) {
        return byteOf<std::uint32_t>(shade(sample), bitsUsed);
      });
  }
}

}  // namespace

ConvertGray16iTo::ConvertGray16iTo(RowProviderInterface* rows,
                                   Attributes::DataModelType target)
    : ConversionFilter(rows, RgbGrayModel16i()),
      target_(target),
      bitsUsed_(input(0)->dataModel()->bitsUsedPerPixel()),
      isSigned_(DataModel::isSigned(input(0)->dataModel()->dataType())) {
  // The model is a temporary that is gone after this statement. The input's model is still the
  // source here, so its sign and bits used can be passed on.
  start(*targetModel(target, *input(0)->dataModel()));
}

void ConvertGray16iTo::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  // The sign selects the sample type, because the clamp at 0 works only if negative samples are
  // read as negative.
  withBits<16>(bitsUsed_, [=, this](auto bits) {
    if (isSigned_)
      convertGray16i<std::int16_t>(in, out, width, target_, bits);
    else
      convertGray16i<std::uint16_t>(in, out, width, target_, bits);
  });
}

ConvertGray16fTo::ConvertGray16fTo(RowProviderInterface* rows,
                                   Attributes::DataModelType target)
    : ConversionFilter(rows, RgbGrayModel16f()), target_(target) {
  start(*targetModel(target, *input(0)->dataModel()));
}

void ConvertGray16fTo::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  // Half-float RGB needs no change of number, so the bits of the grey are repeated and alpha is 1.
  // The byte targets go through floats, a portion of the row at a time.
  if (target_ == Attributes::TypeRgb16f)
    PixelRows::convert<half, Halves>(in, out, width, [](half gray) {
      return Halves{gray, gray, gray, half(1.0f)};
    });
  else
    PixelRows::asFloats(in, width, [=, this](float const* floats, int first, int count) {
      // `first` counts samples from the start of the row, so the output moves by the bytes of a
      // target pixel: sample 100 goes to byte 400 for RGB and to byte 100 for grey.
      int const bytes = target_ == Attributes::TypeRgb ? 4 : 1;
      convertToBytes<float>(reinterpret_cast<std::uint8_t const*>(floats),
                            out + first * bytes, count, target_, PixelRows::grayByte);
    });
}

ConvertGray32fTo::ConvertGray32fTo(RowProviderInterface* rows,
                                   Attributes::DataModelType target)
    : ConversionFilter(rows, RgbGrayModel32f()), target_(target) {
  start(*targetModel(target, *input(0)->dataModel()));
}

void ConvertGray32fTo::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  // The grey is copied unclamped into RGB, so values below 0 or above 1 survive; only the byte
  // targets are scaled.
  if (target_ == Attributes::TypeRgb32f)
    PixelRows::convert<float, Floats>(in, out, width, [](float gray) {
      return Floats{gray, gray, gray, 1.0f};
    });
  else
    convertToBytes<float>(in, out, width, target_, PixelRows::grayByte);
}

ConvertGray32iTo::ConvertGray32iTo(RowProviderInterface* rows,
                                   Attributes::DataModelType target)
    : ConversionFilter(rows, RgbGrayModel32i()),
      target_(target),
      bitsUsed_(input(0)->dataModel()->bitsUsedPerPixel()),
      isSigned_(DataModel::isSigned(input(0)->dataModel()->dataType())) {
  start(*targetModel(target, *input(0)->dataModel()));
}

void ConvertGray32iTo::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  // Samples are read as unsigned even when they are signed. A negative one then lies above
  // 0x7FFFFFFF, as -1 does with 0xFFFFFFFF, and becomes 0.
  std::uint32_t const largest = isSigned_ ? 0x7FFFFFFF : 0xFFFFFFFF;
  withBits<32>(bitsUsed_, [=, this](auto bits) {
    convertToBytes<std::uint32_t>(in, out, width, target_, [=](std::uint32_t sample) {
      // Shifting right avoids 1 << 32, which is undefined when all bits are used. The bits used
      // must be 1 to 32; 12 gives 4095.
      std::uint32_t const white = 0xFFFFFFFF >> (32 - bits);
      // 255 times a 32-bit sample needs up to 40 bits, hence the 64-bit number.
      return byteOf<std::uint64_t>(std::min(sample <= largest ? sample : 0, white), bits);
    });
  });
}

ConvertToGray16i::ConvertToGray16i(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel16i()) {
  start(RgbGrayModel16i(), {.anyColor = true});
}

void ConvertToGray16i::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  PixelRows::weigh<std::uint64_t, std::uint16_t>(in, out, width,
                                                 input(0)->dataModel()->channelOrder());
}

ConvertToGray16f::ConvertToGray16f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel16f()) {
  start(RgbGrayModel16f(), {.anyColor = true});
}

void ConvertToGray16f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  Attributes::ChannelOrder const order = input(0)->dataModel()->channelOrder();
  // A pixel has four halves, so the row is 4 * width samples, and `first` and `count` are divided
  // by four to get pixels. Each portion has to hold whole pixels: one that starts at sample 8
  // writes from grey 2 on.
  PixelRows::asFloats(in, 4 * width, [=](float const* floats, int first, int count) {
    float grays[PixelRows::samplesAtATime / 4];
    PixelRows::weigh(floats, grays, count / 4, order);
    floatToHalf(grays, reinterpret_cast<half*>(out) + first / 4, count / 4);
  });
}

ConvertToGray32f::ConvertToGray32f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel32f()) {
  start(RgbGrayModel32f(), {.anyColor = true});
}

void ConvertToGray32f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  // The samples are floats already, so the whole row is weighed at once without a buffer in
  // between.
  PixelRows::weigh(reinterpret_cast<float const*>(in), reinterpret_cast<float*>(out),
                   width, input(0)->dataModel()->channelOrder());
}

ConvertToGray32i::ConvertToGray32i(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel()) {
  start(RgbGrayModel32i(), {.anyColor = true});
}

void ConvertToGray32i::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                  int width) const {
  // A pixel and a grey sample both take 32 bits here, but the grey is not spread over them: white
  // is 255, not the largest 32-bit number.
  PixelRows::weigh<std::uint32_t, std::uint32_t>(in, out, width,
                                                 input(0)->dataModel()->channelOrder());
}

}  // namespace Orvi
