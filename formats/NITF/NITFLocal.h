#pragma once

#include <cstdint>

#include "core/blit/OneBit.h"

namespace NITFLocal {

enum SegmentType : std::int32_t {
  NoSegment = 0,
  ImageSegment = 1,
  GraphicSegment = 2,
  SymbolSegment = 3,
  TextSegment = 4,
  LabelSegment = 5,
  DataExtensionSegment = 6,
  ReservedExtensionSegment = 7,
};

/// What the readers of pixels answer.
enum ReadResult : int {
  Success = 0,
  /// A block mask leaves the block out; nothing was written.
  NotPresent = 1,
  Failure = 2,
};

/// The band of a frame that shows three bands as one picture in colour.
inline constexpr int compositeBand = -1;
inline constexpr int noBand = -2;

// Packed samples are runs of bits like the rows of any bitonal image.
using OneBit::copy;
using OneBit::copyRun;
using OneBit::getRun;
using OneBit::putRun;
using OneBit::transparentCopyRun;

constexpr bool isBitAligned(int bit) { return bit % 8 == 0; }

inline void copyBits(unsigned char* destination, unsigned char const* source,
                     std::int64_t destinationByte, std::int64_t sourceByte,
                     int destinationBit, int sourceBit, int bits) {
  copy(destination + destinationByte, destinationBit, source + sourceByte, sourceBit,
       bits);
}

}  // namespace NITFLocal
