/*
 * Decodes the requested region line by line through the view that the frame owns. beginReadingRows
 * fixes the region; after that each getRow sets the view to it again, seeks the line and decodes
 * it into the caller's row.
 */
#include "formats/JPEG2000/Jpeg2000RowIterator.h"

#include <array>

// One band gives 8 bits used per pixel, three give 24.
Jpeg2000RowIteratorUC::Jpeg2000RowIteratorUC(Jp2View& view, std::vector<int> bands)
    : ScaledRowIteratorBase(view.size().height, view.size().width,
                            8 * static_cast<int>(bands.size())),
      view_(view),
      bands_(std::move(bands)) {}

bool Jpeg2000RowIteratorUC::beginReadingRows() {
  ScaledRowIteratorBase::beginReadingRows();
  area_ = {startColumn_, startRow_, endColumn_, endRow_};
  // A region that the view can't take is refused here; seekNextLine sets the same one without
  // checking again.
  if (!view_.setView(bands_, area_, output())) refuseRegion();
  return true;
}

Jpeg2000RowIteratorUC::Line Jpeg2000RowIteratorUC::seekNextLine(Orvi::DataBuffer* row) {
  Line const line = nextLine(row);
  // Other rows of the frame may have moved it, and have another width.
  view_.setView(bands_, area_, output());
  view_.seekLine(line.number);
  return line;
}

void Jpeg2000RowIteratorUC_8_8::getRow(Orvi::DataBuffer* row) {
  Line const line = seekNextLine(row);
  if (!view_.readLine(std::array{line.pixels.data()})) failAt(line);
}

void Jpeg2000RowIteratorUC_24_32::getRow(Orvi::DataBuffer* row) {
  Line const line = seekNextLine(row);
  if (!view_.readLineRgba(line.pixels.data())) failAt(line);
}
