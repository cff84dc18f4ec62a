/*
 * Copies rows out of an image in memory, one per call of getNextRow, for any of eight
 * orientations. line_ and step_ say which image row or column comes next, and the stitcher mirrors
 * pixels where needed. Columns are first turned in blocks, because taking them singly would touch
 * a new image row for each pixel.
 */
#include "core/image/rows/StaticImageRowComposer.h"

#include <algorithm>

#include "core/image/StaticImage.h"
#include "core/image/tiles/TurnPixels.h"

namespace Orvi {

namespace {

// The row or column that is delivered first is the region's last: its bottom row or, for turned
// orientations, its right column.
bool startsAtEnd(Orientation orientation) {
  return orientation == OrientationUpsideDown || orientation == OrientationHalfTurn ||
         orientation == OrientationTurnedLeft || orientation == OrientationTransverse;
}

bool mirrors(Orientation orientation) {
  return orientation == OrientationMirrored || orientation == OrientationHalfTurn ||
         orientation == OrientationTurnedRight || orientation == OrientationTransverse;
}

// Columns that are turned at once: what one cache line holds of a row.
int columnsAtOnce(int bitsPerPixel) { return std::min(64, 512 / bitsPerPixel); }

}  // namespace

StaticImageRowComposer::StaticImageRowComposer(StaticImage const* image, Size const& size,
                                               Offset const& offset,
                                               Orientation orientation)
    : image_(image), columns_(orientation >= OrientationTransposed), offset_(offset) {
  // An orientation out of range leaves stitcher_ null, which isValid reports as false.
  if (orientation < OrientationTopDown || orientation > OrientationTransverse) return;
  // A region 300 wide and 200 high gives 300 rows of 200 pixels when turned. With an offset.x of
  // 10 and a start at the end, line_ is then 10 + 299 = 309.
  size_ = columns_ ? Size(size.height, size.width) : size;
  line_ = columns_ ? offset.x : offset.y;
  if (startsAtEnd(orientation)) {
    line_ += size_.height - 1;
    step_ = -1;
  }
  stitcher_.reset(newRowStitcher(
      image->dataModel()->bitsPerPixel(),
      mirrors(orientation) ? RowStitcher::RightToLeft : RowStitcher::LeftToRight, false,
      nullptr));
}

StaticImageRowComposer::~StaticImageRowComposer() = default;

void StaticImageRowComposer::getNextRow(DataBuffer& row) {
  if (rowsRemaining() == 0) return;
  clearPadding(row);
  stitcher_->setDestination(row.dataPtr(), 0, size_.width);
  if (columns_)
    stitcher_->blit(turnedColumn(), 0, size_.width);
  else
    stitcher_->blit(
        image_->dataPtr() + static_cast<std::ptrdiff_t>(line_) * image_->bytesPerRow(),
        offset_.x, size_.width);
  line_ += step_;
  ++delivered_;
}

unsigned char* StaticImageRowComposer::turnedColumn() {
  auto const bitsPerPixel = dataModel()->bitsPerPixel();
  int const bits = DataModel::bitsPerPixel(bitsPerPixel);
  if (line_ < firstTurned_ || line_ >= firstTurned_ + numTurned_) {
    int const atOnce = columnsAtOnce(bits);
    // Blocks start at multiples of their size, so a walk in either direction uses each one up:
    // with 8 bits, 64 columns are turned at once and column 309 falls into 256 to 319. For single
    // bits this also puts the start on a whole byte.
    firstTurned_ = line_ / atOnce * atOnce;
    // The bits behind the last column of an image fill up its last byte.
    int const columns =
        bits == 1 ? (image_->size().width + 7) / 8 * 8 : image_->size().width;
    numTurned_ = std::min(atOnce, columns - firstTurned_);
    if (turned_.numBytes() == 0) turned_.setSize(atOnce * bytesPerRow());
    turnPixels(bitsPerPixel,
               image_->dataPtr() +
                   static_cast<std::ptrdiff_t>(offset_.y) * image_->bytesPerRow() +
                   static_cast<std::ptrdiff_t>(firstTurned_) * bits / 8,
               image_->bytesPerRow(), size_.width, numTurned_, turned_.dataPtr(),
               bytesPerRow());
  }
  return turned_.dataPtr() +
         static_cast<std::ptrdiff_t>(line_ - firstTurned_) * bytesPerRow();
}

int StaticImageRowComposer::rowsRemaining() { return size_.height - delivered_; }

Size StaticImageRowComposer::size() const { return size_; }

DataModel const* StaticImageRowComposer::dataModel() const { return image_->dataModel(); }

bool StaticImageRowComposer::isValid() const { return image_ && stitcher_; }

}  // namespace Orvi
