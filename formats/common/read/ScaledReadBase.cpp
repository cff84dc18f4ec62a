/*
 * Keeps the sizes and the line count for a decoder that scales. numRows and numColumns give the
 * scaled size while one is set, else the region's; beginReadingRows checks them and stores them in
 * output_. From then on nextLine works from that copy, so a size set during reading takes effect
 * only at the next beginReadingRows.
 */
#include "formats/common/read/ScaledReadBase.h"

#include <algorithm>
#include <limits>

using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;

namespace CodecSupport {

bool ScaledFrameBase::isSupportedAccessMethod(AccessMethod method) const {
  return method == SequentialRows || method == SubRegionRows || method == SubSampledRows;
}

bool ScaledFrameBase::getAvailableResolution(Orvi::Size const& full,
                                             Orvi::Size const& wanted,
                                             Orvi::Size& nearest, Orvi::Size& toRead) {
  // Both sides must shrink: of 100 by 80, a wish for 50 by 40 is granted, but 50 by 80 gets the
  // full size.
  bool const isSmaller = wanted.width < full.width && wanted.height < full.height;
  nearest = toRead = isSmaller ? wanted : full;
  return true;
}

void ScaledFrameBase::setFormat(Orvi::Size size, int bitsUsed) {
  bool const isGrey = bitsUsed == 8;
  format_.rows = size.height;
  format_.columns = size.width;
  format_.model =
      isGrey ? DataModelAttributes::TypeRgbGray : DataModelAttributes::TypeRgb;
  format_.bitsPerPixel =
      isGrey ? DataModelAttributes::Bits8 : DataModelAttributes::Bits32;
  format_.bitsUsed = bitsUsed;
}

// The width of a row changes with region and scale, so the base gets 0 and rowBytes works it out
// at each call.
ScaledRowIteratorBase::ScaledRowIteratorBase(int rows, int columns, int bitsUsed)
    : RegionRowIteratorBase(rows, columns, 0), pixelBytes_(bitsUsed == 8 ? 1 : 4) {}

int ScaledRowIteratorBase::rowBytes() {
  int const columns = numColumns();
  // Divides because the product could overflow: at 4 bytes a pixel, 536870911 columns are the most
  // that fit.
  if (columns > std::numeric_limits<int>::max() / pixelBytes_) refuseRegion();
  return std::max(columns, 0) * pixelBytes_;
}

int ScaledRowIteratorBase::numRows() {
  return isScaled_ ? scaledSize_.height : RegionRowIteratorBase::numRows();
}

int ScaledRowIteratorBase::numColumns() {
  return isScaled_ ? scaledSize_.width : RegionRowIteratorBase::numColumns();
}

bool ScaledRowIteratorBase::beginReadingRows() {
  // Dropped first, so that a refused region doesn't leave the size of an earlier reading in force.
  output_ = {};
  if (endRow_ < startRow_ || endColumn_ < startColumn_ || numRows() < 1 || rowBytes() < 1)
    refuseRegion();
  output_ = {numColumns(), numRows()};
  currentRow_ = firstRow_ = startRow_;
  linesRead_ = 0;
  return true;
}

void ScaledRowIteratorBase::setScaledSize(Orvi::Size const& size) {
  scaledSize_ = size;
  isScaled_ = true;
}

void ScaledRowIteratorBase::resetScaleFactor() { isScaled_ = false; }

void ScaledRowIteratorBase::refuseRegion() {
  fail("Invalid parameter", FormatCodecException::InvalidParameter);
}

void ScaledRowIteratorBase::failAt(Line const& line) {
  std::ranges::fill(line.pixels, 0);
  failCorrupt();
}

ScaledRowIteratorBase::Line ScaledRowIteratorBase::nextLine(Orvi::DataBuffer* row) {
  int const bytes = output_.width * pixelBytes_;
  if (!row || row->numBytes() < bytes) refuseRegion();
  Line const line{std::max(linesRead_, currentRow_ - firstRow_),
                  {row->dataPtr(), static_cast<std::size_t>(bytes)}};
  if (line.number >= output_.height) failAt(line);
  linesRead_ = line.number + 1;
  return line;
}

}  // namespace CodecSupport
