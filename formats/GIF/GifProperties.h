#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecTransparency.h"
#include "formats/common/CodecProperty.h"

class GifPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// Palette alphas that leave all entries opaque but one.
class GifTransparency
    : public CodecSupport::CodecProperty<GifTransparency, Orvi::FormatCodecTransparency> {
 public:
  explicit GifTransparency(std::uint8_t transparentIndex);
};
