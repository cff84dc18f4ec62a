#pragma once

#include <cstdint>
#include <memory>

#include "core/property/FormatCodecCorrelation.h"

class TiffHandle;

/// A record that a private tag points to, little-endian in all files.
struct image_parms_8 {
  double insertionX;
  double insertionY;
  double scale;
  double pixelSize;  // the reciprocal of the resolution
  std::uint8_t others[224];
};
static_assert(sizeof(image_parms_8) == 256);

struct raster_header_8 {
  std::uint8_t others[8];
  image_parms_8 image;
};
static_assert(sizeof(raster_header_8) == 264);

class TiffIstCorrelation : public Orvi::FormatCodecCorrelation {
 public:
  /// That of the file's current directory, or null. Call it under the file's lock.
  static std::unique_ptr<TiffIstCorrelation> read(TiffHandle const& file);

  explicit TiffIstCorrelation(raster_header_8 const& header);
  /// Not valid when the pixel size can't be used.
  explicit TiffIstCorrelation(image_parms_8 const& parameters);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffIstCorrelation(*this);
  }
};
