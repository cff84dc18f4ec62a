/*
 * Exchanges red and blue, in whole rows by putting a filter behind the input and in single colours
 * on the spot. For a colour, the pixel type decides whether whole samples or bit fields change
 * places, and the type is then replaced by its counterpart, so that value and type stay in step.
 * Doing it twice gives the first colour back.
 */
#include "core/model/ChannelExchange.h"
#include "core/model/ColorTable.h"

#include <utility>

#include "core/model/DeepRgbConversions.h"
#include "core/model/EightBitConversions.h"
#include "core/model/PackedRgbConversions.h"
#include "core/model/RgbModel.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

template <typename Sample>
void exchangeSamples(ImagePixel& color) {
  // Samples 1 and 3, green and the fourth channel, stay where they are.
  auto samples = color.as<PixelRows::Samples<Sample>>();
  std::swap(samples.at[0], samples.at[2]);
  color.set(samples);
}

/// Exchanges the lowest field with the one at `shift`.
template <typename Word>
void exchangeFields(ImagePixel& color, int shift, Word mask) {
  Word const word = color.as<Word>();
  // Holds the bits in which the two fields differ; applying them to both fields exchanges these.
  // With 3 in the lowest field and 5 in the upper one the difference is 6, and 3 ^ 6 = 5 while 5 ^
  // 6 = 3. The mask keeps all bits outside the two fields unchanged.
  Word const difference = (word ^ word >> shift) & mask;
  color.set(Word(word ^ difference ^ difference << shift));
}

}  // namespace

RowProviderInterface* inChannelOrder(Attributes::ChannelOrder order,
                                     RowProviderInterface* input) {
  DataModel const& model = *input->dataModel();
  // Must come before the switch, whose default would otherwise put an RGB filter behind grey or
  // palette rows.
  if (!RgbModel::isRgb(model.dataModelType()) || model.channelOrder() == order)
    return input;
  switch (model.dataModelType()) {
    case Attributes::TypeRgb:
      return new SwabRgb32(input);
    case Attributes::TypeRgb5b:
      return new SwabRgb5b(input);
    case Attributes::TypeRgb10:
      return new SwabRgb10(input);
    case Attributes::TypeRgb32f:
      return new SwabRgb32f(input);
    // Takes every RGB type without a case of its own, so a new type of another layout needs a case
    // above.
    default:
      return new SwabRgb16x(input);
  }
}

Attributes::ChannelOrder otherChannelOrder(Attributes::ChannelOrder order) {
  // Anything but OrderRgb, even a value that is no order, gives OrderRgb.
  return order == Attributes::OrderRgb ? Attributes::OrderBgr : Attributes::OrderRgb;
}

Attributes::PixelType otherChannelOrder(Attributes::PixelType type) {
  switch (type) {
    case Attributes::PixelRgb:
      return Attributes::PixelBgr;
    case Attributes::PixelBgr:
      return Attributes::PixelRgb;
    case Attributes::PixelRgb5b:
      return Attributes::PixelBgr5b;
    case Attributes::PixelBgr5b:
      return Attributes::PixelRgb5b;
    case Attributes::PixelRgb10:
      return Attributes::PixelBgr10;
    case Attributes::PixelBgr10:
      return Attributes::PixelRgb10;
    case Attributes::PixelRgb16i:
      return Attributes::PixelBgr16i;
    case Attributes::PixelBgr16i:
      return Attributes::PixelRgb16i;
    case Attributes::PixelRgb16f:
      return Attributes::PixelBgr16f;
    case Attributes::PixelBgr16f:
      return Attributes::PixelRgb16f;
    case Attributes::PixelRgb32f:
      return Attributes::PixelBgr32f;
    case Attributes::PixelBgr32f:
      return Attributes::PixelRgb32f;
    default:
      return type;
  }
}

RgbModelAttributes::Channels channelsOf(DataModel const& model) {
  return hasAlpha(model) ? RgbModelAttributes::Rgba : RgbModelAttributes::Rgb;
}

void exchangeChannels(ImagePixel& color, Attributes::BitFields fields) {
  switch (color.pixelType) {
    case Attributes::PixelRgb:
    case Attributes::PixelBgr:
      exchangeSamples<std::uint8_t>(color);
      break;
    case Attributes::PixelRgb5b:
    case Attributes::PixelBgr5b:
      // The upper field begins above five bits of blue or red and the green: 5 + 6 = 11 in 565,
      // else 5 + 5 = 10. The other pixel types don't look at `fields`.
      exchangeFields<std::uint16_t>(color, fields == Attributes::Fields565 ? 11 : 10, 31);
      break;
    case Attributes::PixelRgb10:
    case Attributes::PixelBgr10:
      exchangeFields<std::uint32_t>(color, 20, 1023);
      break;
    case Attributes::PixelRgb32f:
    case Attributes::PixelBgr32f:
      // Floats are moved as integers of the same width, since only their place changes and no bit
      // of them may.
      exchangeSamples<std::uint32_t>(color);
      break;
    case Attributes::PixelRgb16i:
    case Attributes::PixelBgr16i:
    case Attributes::PixelRgb16f:
    case Attributes::PixelBgr16f:
      exchangeSamples<std::uint16_t>(color);
      break;
    default:
      break;
  }
  // Comes last, as the switch needs the old type. A type without a counterpart keeps both its
  // value and its name.
  color.pixelType = otherChannelOrder(color.pixelType);
}

}  // namespace Orvi
