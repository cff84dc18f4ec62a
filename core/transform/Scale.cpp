/*
 * Scales an image row by row while it is pulled from the input. The constructor fixes the row
 * table, the width scaler and the handling of ink; `getNextRow` then finds the input row that an
 * output row shows, reads or merges up to it, and scales the width. The input only runs forward,
 * so `lastRow_`, the last input row taken, ties `readRow`, `mergeRows` and `passRows` together.
 */
#include "core/transform/Scale.h"

#include <algorithm>
#include <cstring>

#include "core/image/rows/RowComposer.h"
#include "core/model/BitonalModel.h"
#include "core/transform/Samples.h"

namespace Orvi {

namespace {

/// Every how manieth row is merged when so many become one.
int mergeStep(double rows) { return rows > mostMerged && rows <= clotting ? 2 : 1; }

/// Bits behind the row become 0.
void complement(unsigned char* row, int width) {
  int const bytes = (width + 7) / 8;
  for (int i = 0; i < bytes; ++i) row[i] = ~row[i];
  // With a width of 10 the last byte is masked with the low byte of 0x3FC0, 0xC0, which leaves its
  // two pixels.
  if (width % 8) row[bytes - 1] &= 0xFF00 >> width % 8;
}

}  // namespace

Scale::Scale(RowProviderInterface* input, Size const& size, Ink ink) {
  Size const from = input->size();
  // Returning here leaves `rows_` with a length of 0, so that no rows remain.
  if (size.width < 1 || size.height < 1 || from.width < 1 || from.height < 1) return;
  connectInput(input);
  init(size);
  inputRow_.setSize(input->bytesPerRow());
  composer_ = dynamic_cast<RowComposer*>(input);
  rows_.initialize(from.height, size.height, false);
  auto const* const bits = dynamic_cast<BitonalModel const*>(dataModel());
  bool const merges = bits && ink != Ink::None;
  if (size.width != from.width) {
    if (bits)
      rowPixel_ = std::make_unique<RowPixelOne>(merges);
    else
      rowPixel_.reset(RowPixel::newRowPixel(dataModel()->bitsPerPixel()));
    rowPixel_->init(from.width, size.width);
    if (size.height > from.height) scaledRow_.setSize(bytesPerRow());
  }
  if (!merges) return;
  zeroIsInk_ = bitOf(ink, *bits) == 0;
  complements_ = zeroIsInk_ && size.width < from.width;
  if (size.height < from.height) {
    mergeStep_ = mergeStep(double(from.height) / size.height);
    nextRow_.setSize(input->bytesPerRow());
  }
}

Scale::~Scale() = default;

int Scale::rowsRemaining() { return rows_.destinationLength - rowsDone_; }

void Scale::getNextRow(DataBuffer& row) {
  int const position = rowsDone_++;
  int const wanted = rows_.shownAt(position);
  // Asked before reading, which moves `lastRow_` on.
  bool const repeats = wanted == lastRow_;
  if (mergeStep_)
    mergeRows(rows_.lastWithin(position));
  else
    readRow(wanted);

  if (!rowPixel_) {
    std::memcpy(row.dataPtr(), inputRow_.dataPtr(), inputRow_.numBytes());
  } else if (scaledRow_.numBytes()) {
    if (!repeats) scaleRow(scaledRow_);
    std::memcpy(row.dataPtr(), scaledRow_.dataPtr(), scaledRow_.numBytes());
  } else {
    scaleRow(row);
  }
}

void Scale::scaleRow(DataBuffer& row) {
  // The input row is changed in place. That works because no row is scaled twice: repeated ones
  // come from `scaledRow_`.
  if (complements_) complement(inputRow_.dataPtr(), input(0)->size().width);
  clearPadding(row);
  rowPixel_->setRows(inputRow_.dataPtr(), row.dataPtr());
  rowPixel_->scaleRow();
  if (complements_) complement(row.dataPtr(), size().width);
}

void Scale::readRow(int wanted) {
  if (wanted == lastRow_) return;
  passRows(wanted, inputRow_);
  input(0)->getNextRow(inputRow_);
  lastRow_ = wanted;
}

void Scale::mergeRows(int last) {
  int const first = lastRow_ + 1;
  // Starts so that the steps end exactly on `last`: with step 2, first 4 and last 9 it reads row
  // 5, then merges 7 and 9.
  readRow(first + (last - first) % mergeStep_);
  while (lastRow_ < last) {
    int const next = lastRow_ + mergeStep_;
    passRows(next, nextRow_);
    input(0)->getNextRow(nextRow_);
    lastRow_ = next;
    unsigned char* merged = inputRow_.dataPtr();
    unsigned char const* row = nextRow_.dataPtr();
    if (zeroIsInk_)
      for (int i = 0; i < inputRow_.numBytes(); ++i) merged[i] &= row[i];
    else
      for (int i = 0; i < inputRow_.numBytes(); ++i) merged[i] |= row[i];
  }
}

void Scale::passRows(int end, DataBuffer& dropped) {
  // Ends with `lastRow_` at `end`, which the caller reads next: from 3 to an end of 6, rows 4 and
  // 5 are passed.
  while (++lastRow_ < end)
    if (composer_)
      composer_->skipNextRow();
    else
      input(0)->getNextRow(dropped);
}

}  // namespace Orvi
