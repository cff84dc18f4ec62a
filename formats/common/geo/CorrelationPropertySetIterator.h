#pragma once

#include <cstdint>

#include "core/base/FileSpecifier.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/property/FormatCodecPropertySetIterator.h"

/// The geo-referencing that lies, or is to lie, in side files beside an image.
class CorrelationPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  enum Mode : std::int32_t {
    /// World, resource and control-point file of an existing image. All three are always
    /// there; their isValid() tells which files were found.
    Read = 0,
    /// World and resource file named after the image being written.
    Write = 1,
  };

  /// `finder` may be null.
  CorrelationPropertySetIterator(Mode mode, Orvi::ImageFormatCodec const& codec,
                                 Orvi::FileSpecifier const& image,
                                 Orvi::FindFileInterface* finder);
};
