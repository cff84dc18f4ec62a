#include "formats/TIFF/TiffIstCorrelation.h"

#include <bit>
#include <cmath>

#include "formats/common/CodecSupport.h"

static_assert(std::endian::native == std::endian::little);

TiffIstCorrelation::TiffIstCorrelation(raster_header_8 const& header)
    : TiffIstCorrelation(header.image) {}

TiffIstCorrelation::TiffIstCorrelation(image_parms_8 const& parameters) {
  name_ = CodecSupport::codecText(14199);
  description_ = CodecSupport::codecText(14200);
  double const resolution = 1 / parameters.pixelSize;
  insertionPoint_ = Orvi::Point3d(parameters.insertionX, parameters.insertionY, 0.0);
  scale_ = Orvi::Vector2d(parameters.scale, parameters.scale);
  resolution_ = Orvi::Vector2d(resolution, resolution);
  resolutionUnits_ = Inches;
  valid_ = std::isfinite(resolution) && resolution != 0;
}
