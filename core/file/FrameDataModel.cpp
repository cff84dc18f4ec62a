/*
 * Turns what a codec's frame tells of its pixels into a new data model that the caller owns.
 * frameDataModel chooses the class by the frame's type, and the helpers ask the frame for what
 * that class needs: channel order, alpha, packed bit fields or a palette. Unsupported packed
 * layouts and impossible palette sizes end in an exception, while types without a case of their
 * own become a plain DataModel.
 */
#include "core/file/FrameDataModel.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "core/file/FileDescriptorException.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecChannelOrderProperty.h"
#include "core/property/FormatCodecTransparency.h"

namespace Orvi {

namespace {

// Sizes the fixed buffers below: 768 bytes for colours of three bytes, and 256 alphas. Larger
// palettes are refused before they are copied.
constexpr int maxPaletteEntries = 256;

// Throws a pointer, so a handler has to catch FileDescriptorException* or a base of it, and delete
// it.
[[noreturn]] void failWithoutModel() {
  throw new FileDescriptorException(
      AsciiStringBuffer("FileReadDescriptor::FileReadDescriptor"),
      FileDescriptorException::NoDataModel);
}

// The frame's property if it is of the wanted class, else null. The caller owns it.
template <typename Property>
std::unique_ptr<Property> propertyOf(
    ReadImageFileFrameInterface& frame,
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  std::unique_ptr<FormatCodecPropertyInterface> property(frame.getProperty(identifier));
  auto* const wanted = dynamic_cast<Property*>(property.get());
  // Ownership moves only after the cast has succeeded: a property of another class is still freed
  // by its first owner, and a fitting one isn't deleted twice.
  if (wanted) property.release();
  return std::unique_ptr<Property>(wanted);
}

std::unique_ptr<FormatCodecTransparency> transparencyOf(
    ReadImageFileFrameInterface& frame) {
  return propertyOf<FormatCodecTransparency>(
      frame, FormatCodecPropertyInterface::TransparencyProperty);
}

DataModelAttributes::ChannelOrder channelOrderOf(ReadImageFileFrameInterface& frame) {
  auto const order = propertyOf<FormatCodecChannelOrderProperty>(
      frame, FormatCodecPropertyInterface::ChannelOrderProperty);
  // Red first is the fallback, both without such a property and for its other values.
  return order && order->getValue() == FormatCodecChannelOrderProperty::BlueFirst
             ? DataModelAttributes::OrderBgr
             : DataModelAttributes::OrderRgb;
}

/// `colorBits` are used by red, green and blue: more are an alpha. So is what a frame
/// without them says to be one.
RgbModelAttributes::Channels channelsOf(ReadImageFileFrameInterface& frame,
                                        int colorBits) {
  // With 24 colour bits, a frame that uses 32 has an alpha at once; one that uses 24 is asked for
  // its transparency. Transparency of another kind, such as palette alphas, leaves it Rgb.
  if (frame.bitsUsedPerPixel() > colorBits) return RgbModelAttributes::Rgba;
  auto const transparency = transparencyOf(frame);
  return transparency && transparency->getTransparencyModel() ==
                             FormatCodecTransparency::AlphaChannel
             ? RgbModelAttributes::Rgba
             : RgbModelAttributes::Rgb;
}

// For models whose constructor takes the channels and their order. `colorBits` is three times the
// bits of one channel: 30 for channels of 10 bits, 96 for 32.
template <typename Model>
std::unique_ptr<DataModel> rgbModel(ReadImageFileFrameInterface& frame, int colorBits) {
  return std::make_unique<Model>(channelsOf(frame, colorBits), channelOrderOf(frame));
}

std::unique_ptr<DataModel> packedRgbModel(ReadImageFileFrameInterface& frame) {
  DataModelAttributes::BitFields const fields = frame.bitFields();
  // Only these two layouts can be described; other frames are refused rather than read with wrong
  // bit fields.
  if (frame.dataType() != DataModelAttributes::DataPacked ||
      (fields != DataModelAttributes::Fields555 &&
       fields != DataModelAttributes::Fields565))
    failWithoutModel();
  // Fields555 takes 15 of 16 bits, so 16 used bits mean that the last one is an alpha. Fields565
  // fills all 16 with colour, where the same number says nothing of an alpha.
  bool const hasAlpha =
      fields == DataModelAttributes::Fields555 && frame.bitsUsedPerPixel() == 16;
  return std::make_unique<RgbModel5b>(
      hasAlpha ? RgbModelAttributes::Rgba : RgbModelAttributes::Rgb,
      channelOrderOf(frame), fields);
}

std::vector<RgbColor> paletteOf(ReadImageFileFrameInterface& frame) {
  int const count = frame.numPaletteEntries();
  // Has to precede the copy: the count comes from the frame, and `bytes` holds no more than 256
  // entries.
  if (count < 0 || count > maxPaletteEntries) failWithoutModel();
  std::array<std::uint8_t, 3 * maxPaletteEntries> bytes{};
  if (count > 0) frame.getPaletteEntries(count, bytes.data());
  std::vector<RgbColor> colors;
  // Entry i lies at bytes 3i to 3i + 2, entry 2 for instance at 6, 7 and 8.
  for (int i = 0; i < count; ++i)
    colors.emplace_back(bytes[3 * i], bytes[3 * i + 1], bytes[3 * i + 2]);
  return colors;
}

// The colours of the frame, joined with its palette alphas where it lists them. `alphas` starts
// unset and is read only after getPaletteAlphas has answered true.
std::unique_ptr<DataModel> paletteModel(ReadImageFileFrameInterface& frame) {
  std::vector<RgbColor> colors = paletteOf(frame);
  std::array<std::uint8_t, maxPaletteEntries> alphas;
  auto const transparency = transparencyOf(frame);
  if (transparency && transparency->getPaletteAlphas(alphas.data())) {
    // The transparent index of a GIF can lie beyond its colours.
    auto const end = std::find_if(alphas.rbegin(), alphas.rend(),
                                  [](std::uint8_t alpha) { return alpha != 255; });
    // Searching from the back finds the last alpha that isn't 255. With 4 colours and an alpha of
    // 0 at index 6, the difference is 7: entries 4 to 6 are added in black, and the last of them
    // gets the 0. If all are 255 it is 0, and the size stays.
    colors.resize(std::max<std::size_t>(colors.size(), alphas.rend() - end),
                  RgbColor(0, 0, 0));
    for (std::size_t i = 0; i < colors.size(); ++i)
      colors[i] = colors[i].withAlpha(alphas[i]);
  }
  // Counted before the filler below is added, so an empty palette still reports 0 entries.
  auto const count = static_cast<int>(colors.size());
  // The model looks at a first entry even where there is none.
  if (colors.empty()) colors.emplace_back(0, 0, 0);
  return std::make_unique<RgbPaletteModel>(frame.bitsUsedPerPixel(), count,
                                           colors.data());
}

// Unlike paletteModel, this adds no entries for alphas beyond the colours: the model has as many
// as the frame names.
std::unique_ptr<DataModel> bitonalModel(ReadImageFileFrameInterface& frame) {
  std::vector<RgbColor> colors = paletteOf(frame);
  // Codecs deliver 1 as black unless they say otherwise.
  if (colors.empty()) return std::make_unique<BitonalModel>(BitonalModel::whiteBlack());
  std::array<std::uint8_t, maxPaletteEntries> alphas;
  auto const transparency = transparencyOf(frame);
  if (transparency && transparency->getPaletteAlphas(alphas.data()))
    for (std::size_t i = 0; i < colors.size(); ++i)
      colors[i] = colors[i].withAlpha(alphas[i]);
  return std::make_unique<BitonalModel>(static_cast<int>(colors.size()), colors.data());
}

}  // namespace

// Never answers null: each type yields a model or an exception.
std::unique_ptr<DataModel> frameDataModel(ReadImageFileFrameInterface& frame) {
  switch (frame.dataModel()) {
    case DataModelAttributes::TypeRgb:
      return rgbModel<RgbModel>(frame, 24);
    case DataModelAttributes::TypeRgbPalette:
      return paletteModel(frame);
    case DataModelAttributes::TypeRgbGray:
      return std::make_unique<RgbGrayModel>();
    case DataModelAttributes::TypeBitonal:
      return bitonalModel(frame);
    case DataModelAttributes::TypeRgb5b:
      return packedRgbModel(frame);
    case DataModelAttributes::TypeRgb10:
      return rgbModel<RgbModel10>(frame, 30);
    case DataModelAttributes::TypeRgb16i:
      return rgbModel<RgbModel16i>(frame, 48);
    // Counted like 16-bit integers: three channels make 48 bits, and a fourth, with 64 used, makes
    // it Rgba.
    case DataModelAttributes::TypeRgb16f:
      return rgbModel<RgbModel16f>(frame, 48);
    case DataModelAttributes::TypeRgb32f:
      return rgbModel<RgbModel32f>(frame, 96);
    // The integer greys take the data type and the used bits along, since fewer bits can be used
    // than are stored. The float greys are made without asking the frame for either.
    case DataModelAttributes::TypeRgbGray16i:
      return std::make_unique<RgbGrayModel16i>(frame.dataType(),
                                               frame.bitsUsedPerPixel());
    case DataModelAttributes::TypeRgbGray16f:
      return std::make_unique<RgbGrayModel16f>();
    case DataModelAttributes::TypeRgbGray32f:
      return std::make_unique<RgbGrayModel32f>();
    case DataModelAttributes::TypeRgbGray32i:
      return std::make_unique<RgbGrayModel32i>(frame.dataType(),
                                               frame.bitsUsedPerPixel());
    // Keeps the data type and both bit counts, so that the rows can still be measured though no
    // colour model fits.
    default:
      return std::make_unique<DataModel>(frame.dataType(), frame.bitsPerPixel(),
                                         frame.bitsUsedPerPixel());
  }
}

}  // namespace Orvi
