/*
 * Opens a frame through a codec and turns its rows, palette and place into plain values that tests
 * can compare. The constructors all end in the one that takes an open file, fetches the frame and
 * notes its size; a missing file or frame leaves null pointers and a size of 0. Pixel reads go
 * through read(), which appends row after row to the caller's bytes.
 */
#include "tests/support/OpenFrame.h"

#include <algorithm>
#include <random>

#include "core/base/DataBuffer.h"
#include "core/model/DataModel.h"
#include "tests/support/TemporaryFolder.h"

namespace testsupport {

OpenFrame::OpenFrame(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& name,
                     int index, Orvi::FindFileInterface* finder)
    : OpenFrame(finder ? codec.openImage(&name, *finder) : codec.openImage(&name),
                index) {}

OpenFrame::OpenFrame(Orvi::ImageFormatCodec const& codec,
                     std::filesystem::path const& path, int index,
                     Orvi::FindFileInterface* finder)
    : OpenFrame(codec, specifier(path), index, finder) {}

OpenFrame::OpenFrame(Orvi::ReadImageFileInterface* opened, int index) : file(opened) {
  if (file) frame.reset(file->getFrame(index));
  if (frame) frame->dimensions(rows, columns);
}

Bytes OpenFrame::pixels(int top, int left, int bottom, int right) const {
  auto const region = rowIterator<Orvi::SubRegionRowIteratorInterface>();
  // Checked before the region is set, so against the full width.
  EXPECT_GE(region->rowBytes(), bytesOf(columns));
  region->setStart(top, left);
  region->setEnd(bottom, right);
  return pixels(*region);
}

void OpenFrame::read(Orvi::RowIteratorInterface& iterator, Bytes& bytes) const {
  EXPECT_TRUE(iterator.beginReadingRows());
  // Without a byte to spare.
  Orvi::DataBuffer row(bytesOf(iterator.numColumns()));
  EXPECT_GE(iterator.rowBytes(), row.numBytes());
  for (int i = 0; i < iterator.numRows(); ++i) {
    if (i > 0) iterator.incrementRowPointer();
    // A byte that the codec leaves unwritten shows up as 0xEE instead of repeating the row before.
    std::fill_n(row.dataPtr(), row.numBytes(), 0xEE);
    iterator.getRow(&row);
    bytes.insert(bytes.end(), row.dataPtr(), row.dataPtr() + row.numBytes());
  }
  iterator.doneReadingRows();
}

// Compares 30 regions with the same parts cut out of the full image. The seed is fixed, so a
// failure comes back on the next run. Needs at least one row and column, and pixels of whole
// bytes, since each part starts at a byte offset.
void OpenFrame::expectRegionsOfTheWhole() const {
  Bytes const whole = pixels();
  std::mt19937 random(1);
  for (int i = 0; i < 30; ++i) {
    int const top = random() % rows, bottom = top + random() % (rows - top);
    int const left = random() % columns, right = left + random() % (columns - left);
    Bytes part;
    for (int row = top; row <= bottom; ++row)
      part.insert(part.end(), whole.begin() + bytesOf(row * columns + left),
                  whole.begin() + bytesOf(row * columns + right + 1));
    ASSERT_EQ(pixels(top, left, bottom, right), part) << top << ' ' << left;
  }
}

Bytes OpenFrame::palette() const {
  Bytes entries(3 * frame->numPaletteEntries());
  frame->getPaletteEntries(frame->numPaletteEntries(), entries.data());
  return entries;
}

// Rounds up to whole bytes: 10 pixels of 1 bit take (10 + 7) / 8 = 2. The product is formed in 64
// bits, as it could exceed an int.
int OpenFrame::bytesOf(int pixels) const {
  std::int64_t const bits = Orvi::DataModel::bitsPerPixel(frame->bitsPerPixel());
  return static_cast<int>((pixels * bits + 7) / 8);
}

std::vector<double> placeOf(Orvi::FormatCodecCorrelation const& correlation) {
  Orvi::Point3d corner;
  Orvi::Vector2d pixel;
  // Units and rotation start at 0, so the result is defined even if a getter sets nothing.
  Orvi::FormatCodecCorrelation::Units units{};
  double rotation = 0;
  correlation.getInsertionPoint(corner);
  correlation.getResolution(pixel);
  correlation.getResolutionUnits(units);
  correlation.getRotation(rotation);
  return {corner.x, corner.y, pixel.x, pixel.y, static_cast<double>(units), rotation};
}

std::string coordinateSystemOf(Orvi::FormatCodecCorrelation const& correlation) {
  Orvi::StringBuffer text;
  correlation.getCoordinateSystemDescription(text);
  return correlation.hasCoordinateSystemDescription() ? text.toUtf8() : "none";
}

}  // namespace testsupport
