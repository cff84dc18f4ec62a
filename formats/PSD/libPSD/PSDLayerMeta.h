#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "formats/PSD/libPSD/PSDFileMeta.h"

namespace tenv::libPSD {

class SectionReader;

/// Bottom and right lie outside.
struct LRect {
  LRect() = default;
  LRect(int newLeft, int newTop, int newRight, int newBottom)
      : top(newTop), left(newLeft), bottom(newBottom), right(newRight) {}

  std::int64_t width() const { return std::int64_t{right} - left; }
  std::int64_t height() const { return std::int64_t{bottom} - top; }

  std::int32_t top = 0, left = 0, bottom = 0, right = 0;
};

enum CompressionMethod : std::int32_t {
  Raw = 0,
  Rle = 1,
  Zip = 2,
  ZipWithPrediction = 3
};

struct ChannelInfo {
  /// Colours count from 0.
  enum Id : std::int16_t { Transparency = -1, UserMask = -2, RealUserMask = -3 };

  std::int16_t id = 0;
  std::uint32_t length = 0;             // with the two bytes of the method
  CompressionMethod compression = Raw;  // to be written with
  std::int64_t lengthOffset = 0;        // in the file being written
};

enum PSDBlendMode : std::int32_t {
  BlendNormal = 0,
  BlendMultiply = 1,
  BlendDarken = 2,
  BlendDifference = 3,
  BlendExclusion = 4,
  BlendHardLight = 5,
  BlendColorDodge = 6,
  BlendLighten = 7,
  BlendScreen = 8,
  BlendColorBurn = 9,
  BlendOverlay = 10,
  BlendHue = 11,
  BlendSaturation = 12,
  BlendLuminosity = 13,
  BlendColor = 14,
  BlendDissolve = 15,
  BlendSoftLight = 16,
  BlendLinearDodge = 17,
  BlendVividLight = 18,
  BlendLinearBurn = 19,
  BlendLinearLight = 20,
  BlendPinLight = 21,
  BlendHardMix = 22,
  BlendUnknown = 23,
};

struct TaggedBlock {
  std::uint32_t signature = blockSignature;
  std::uint32_t key = 0;
  std::uint32_t length = 0;
  std::vector<std::uint8_t> data = {};  // none where it went into fields
};

/// The record of a layer.
class PSDLayerMeta {
 public:
  enum Flag : std::uint8_t { TransparencyProtected = 1, Hidden = 2 };

  struct BlendingRange {
    std::uint32_t source = 65535, destination = 65535;
  };

  PSDLayerMeta& operator=(PSDLayerMeta const* other);

  PSDBlendMode getBlendingType() const;
  /// Null without a name. UTF-8 where the file has a Unicode name.
  char const* getName() const;

  void setName(char const* text);
  /// From 0 to 1.
  void setOpacity(float value);
  void setTransparencyProtected(bool isProtected);
  void setVisibility(bool visible);
  void setBlendingType(PSDBlendMode mode);
  void setLayerRect(int top, int left, int bottom, int right);
  /// Red, green and blue, after a transparency when there are four. Does nothing unless
  /// `count` is 3 or 4 and equals `numChannels`.
  void setChannelInfo(CompressionMethod method, unsigned short count);

  /// The rectangle that the plane of a channel covers.
  LRect const& rectOf(ChannelInfo const& channel) const;
  /// False when the record isn't whole. What is damaged in its extra data is left out.
  bool readEachLayerRecord(SectionReader& layerInfo);

  LRect rect;
  std::uint16_t numChannels = 0;
  std::vector<ChannelInfo> channels;
  std::uint32_t blendSignature = blockSignature;
  std::uint32_t blendKey = keyOf("norm");
  std::uint8_t clipping = 0;
  std::uint8_t filler = 0;
  std::uint32_t extraDataLength = 0;

  std::uint32_t maskDataLength = 0;
  LRect maskRect;
  std::uint8_t maskDefaultColor = 0;
  std::uint8_t maskFlags = 0;
  LRect realMaskRect;
  std::uint8_t realFlags = 0;
  std::uint8_t realUserMaskBackground = 0;

  std::uint32_t blendingRangesLength = 0;
  BlendingRange greyRange;
  std::vector<BlendingRange> channelRanges;

  std::uint32_t width = 0, height = 0, pixelCount = 0;  // set with the rectangle
  std::vector<TaggedBlock> taggedBlocks;
  std::uint32_t dividerType = 0, dividerSignature = 0, dividerBlendKey = 0;
  std::uint32_t layerId = 0;
  std::optional<std::string> name;
  std::uint8_t opacity = 255;
  std::uint8_t flags = 0x28;
  bool isWritten = false;

 private:
  void setFlag(Flag flag, bool isSet);
  void readExtraData(SectionReader& extra);
  void readMaskData(SectionReader& mask);
  void readBlendingRanges(SectionReader& ranges);
  bool readTaggedBlock(SectionReader& extra);
  void readUnicodeName(SectionReader& block);
};

}  // namespace tenv::libPSD
