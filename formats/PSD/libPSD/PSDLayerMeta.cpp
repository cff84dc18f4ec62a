/*
 * Holds the record of one layer: setters prepare it for writing, and readEachLayerRecord fills it
 * from the layer info of a file. Reading goes from the fixed fields to the extra data, which holds
 * the mask, the blending ranges, the name and tagged blocks in this order. Each of these parts is
 * read within a section of its own or up to the end of the extra data, so damage there costs
 * details but not the record.
 */
#include "formats/PSD/libPSD/PSDLayerMeta.h"

#include <algorithm>

#include "core/base/StringBuffer.h"
#include "formats/PSD/libPSD/SectionReader.h"

namespace tenv::libPSD {

namespace {

/// By PSDBlendMode.
constexpr std::string_view blendKeys[BlendUnknown] = {
    "norm", "mul ", "dark", "diff", "smud", "hLit", "div ", "lite",
    "scrn", "idiv", "over", "hue ", "sat ", "lum ", "colr", "diss",
    "sLit", "lddg", "vLit", "lbrn", "lLit", "pLit", "hMix"};

constexpr std::uint32_t plainMaskDataLength = 20;
/// Its square still fits 32 bits.
constexpr std::int64_t longestSide = 65535;

// The file has top before left, whereas the constructor of LRect takes left first.
bool readRect(SectionReader& section, LRect& rect) {
  return section.read(rect.top, rect.left, rect.bottom, rect.right);
}

}  // namespace

PSDLayerMeta& PSDLayerMeta::operator=(PSDLayerMeta const* other) {
  return other ? *this = *other : *this;
}

PSDBlendMode PSDLayerMeta::getBlendingType() const {
  // The position in the table is the mode. A key that isn't found gives the length of the table,
  // 23, which is BlendUnknown.
  return static_cast<PSDBlendMode>(std::ranges::find(blendKeys, blendKey, keyOf) -
                                   blendKeys);
}

void PSDLayerMeta::setBlendingType(PSDBlendMode mode) {
  // BlendUnknown has no key, so it and values out of range become normal.
  blendKey = keyOf(blendKeys[mode >= 0 && mode < BlendUnknown ? mode : BlendNormal]);
}

// The pointer holds only until the name is changed.
char const* PSDLayerMeta::getName() const { return name ? name->c_str() : nullptr; }

void PSDLayerMeta::setName(char const* text) {
  name = text ? std::optional<std::string>(text) : std::nullopt;
}

void PSDLayerMeta::setOpacity(float value) {
  // The comparison also sends NaN to 0. Fractions are cut off: 0.5 gives 127.
  opacity = value > 0 ? static_cast<std::uint8_t>(std::min(value, 1.0f) * 255) : 0;
}

void PSDLayerMeta::setFlag(Flag flag, bool isSet) {
  flags = static_cast<std::uint8_t>(isSet ? flags | flag : flags & ~flag);
}

void PSDLayerMeta::setTransparencyProtected(bool isProtected) {
  setFlag(TransparencyProtected, isProtected);
}

void PSDLayerMeta::setVisibility(bool visible) { setFlag(Hidden, !visible); }

void PSDLayerMeta::setLayerRect(int top, int left, int bottom, int right) {
  rect = LRect(left, top, right, bottom);
  // An inverted rectangle is kept as it is but counts as empty in these sizes.
  width = static_cast<std::uint32_t>(std::max<std::int64_t>(rect.width(), 0));
  height = static_cast<std::uint32_t>(std::max<std::int64_t>(rect.height(), 0));
  pixelCount = width * height;
}

void PSDLayerMeta::setChannelInfo(CompressionMethod method, unsigned short count) {
  if (count != numChannels || (count != 3 && count != 4)) return;
  channels.clear();
  // Four channels get the ids -1, 0, 1, 2 and three get 0, 1, 2. The length is that of raw data
  // with one byte per pixel plus the method, so setLayerRect has to come first.
  for (std::int16_t id = count == 4 ? ChannelInfo::Transparency : 0; id < 3; ++id)
    channels.push_back({id, pixelCount + 2, method});
}

LRect const& PSDLayerMeta::rectOf(ChannelInfo const& channel) const {
  if (channel.id >= ChannelInfo::Transparency) return rect;
  return channel.id == ChannelInfo::RealUserMask ? realMaskRect : maskRect;
}

bool PSDLayerMeta::readEachLayerRecord(SectionReader& layerInfo) {
  if (!readRect(layerInfo, rect) || !layerInfo.read(numChannels)) return false;
  // A larger side would let pixelCount overflow: 65535 * 65535 = 4294836225 still fits. Such a
  // layer is kept, with an empty rectangle.
  if (std::max(rect.width(), rect.height()) > longestSide) rect = {};
  setLayerRect(rect.top, rect.left, rect.bottom, rect.right);
  for (int i = 0; i < numChannels; ++i) {
    ChannelInfo& channel = channels.emplace_back();
    // A false count of channels ends here as soon as the data runs out.
    if (!layerInfo.read(channel.id, channel.length)) return false;
  }
  // Under another signature no key is read, and blendKey keeps its value.
  if (!layerInfo.read(blendSignature) ||
      (blendSignature == blockSignature && !layerInfo.read(blendKey)) ||
      !layerInfo.read(opacity, clipping, flags, filler, extraDataLength))
    return false;
  // This moves layerInfo behind the extra data, so the next record is found however much of it can
  // be understood.
  SectionReader extra = layerInfo.section(extraDataLength);
  if (!extra.isWhole()) return false;
  readExtraData(extra);
  return true;
}

void PSDLayerMeta::readExtraData(SectionReader& extra) {
  if (!extra.read(maskDataLength)) return;
  SectionReader mask = extra.section(maskDataLength);
  readMaskData(mask);
  if (!extra.read(blendingRangesLength)) return;
  SectionReader ranges = extra.section(blendingRangesLength);
  readBlendingRanges(ranges);
  name = extra.readPascalString(4);
  // Blocks are read until one is damaged or the data ends; without a name their start isn't known.
  while (name && readTaggedBlock(extra)) {
  }
}

void PSDLayerMeta::readMaskData(SectionReader& mask) {
  // Fields that the data doesn't reach keep their defaults. The plain length has only 2 bytes left
  // after the 16 of the rectangle and the 2 of colour and flags, so no second mask is looked for.
  if (readRect(mask, maskRect) && mask.read(maskDefaultColor, maskFlags) &&
      maskDataLength != plainMaskDataLength &&
      mask.read(realFlags, realUserMaskBackground))
    readRect(mask, realMaskRect);
}

void PSDLayerMeta::readBlendingRanges(SectionReader& ranges) {
  // The grey range comes first, then one per channel: 40 bytes give the grey one and 4 more.
  ranges.read(greyRange.source, greyRange.destination);
  for (BlendingRange range; ranges.read(range.source, range.destination);)
    channelRanges.push_back(range);
}

bool PSDLayerMeta::readTaggedBlock(SectionReader& extra) {
  TaggedBlock tagged;
  if (!extra.read(tagged.signature, tagged.key, tagged.length) ||
      tagged.signature != blockSignature)
    return false;
  // Odd lengths are padded: a block of 5 bytes takes 6, and both its data and its length are then
  // kept as 6.
  std::uint32_t const padding = tagged.length % 2;
  SectionReader block = extra.section(tagged.length, padding);
  if (!block.isWhole()) return false;
  switch (tagged.key) {
    case keyOf("lsct"):
      // A short block may hold the type alone.
      if (block.read(dividerType)) block.read(dividerSignature, dividerBlendKey);
      break;
    case keyOf("lyid"):
      block.read(layerId);
      break;
    case keyOf("luni"):
      readUnicodeName(block);
      break;
    default:
      block.readBytes(tagged.data, tagged.length);
      tagged.data.resize(tagged.data.size() + padding);
  }
  tagged.length += padding;
  taggedBlocks.push_back(std::move(tagged));
  return true;
}

void PSDLayerMeta::readUnicodeName(SectionReader& block) {
  std::vector<std::uint8_t> units;
  // The size must still fit an int after two bytes are added below.
  if (!block.readUnicodeString(units) || units.size() > INT32_MAX - 2) return;
  memSwap(units.data(), units.size());
  // Noted before the terminating zero is added, because a name that is truly empty replaces the
  // plain one.
  bool const isEmpty = units.empty();
  units.resize(units.size() + 2);
  std::string text = Orvi::StringBuffer(static_cast<int>(units.size()), units.data(),
                                        Orvi::StringBuffer::Utf16)
                         .toUtf8();
  // What is no UTF-16 gives no text: the plain name is better than none.
  if (isEmpty || !text.empty()) name = std::move(text);
}

}  // namespace tenv::libPSD
