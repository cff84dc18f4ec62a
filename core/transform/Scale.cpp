#include "core/transform/Scale.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/image/rows/RowComposer.h"
#include "core/model/BitonalModel.h"
#include "core/transform/Samples.h"

namespace Orvi {

namespace {

/// How many of the rows on the way are merged when `rows` become one.
int mergeStep(int rows) {
  if (rows < 3) return 1;
  if (rows <= 10) return 2;
  return rows <= 50 ? 5 : 10;
}

/// Bits behind the row become 0.
void complement(unsigned char* row, int width) {
  int const bytes = (width + 7) / 8;
  for (int i = 0; i < bytes; ++i) row[i] = ~row[i];
  if (width % 8) row[bytes - 1] &= 0xFF00 >> width % 8;
}

}  // namespace

Scale::Scale(RowProviderInterface* input, Size const& size) {
  Size const from = input->size();
  if (size.width < 1 || size.height < 1 || from.width < 1 || from.height < 1) return;
  connectInput(input);
  init(size);
  inputRow_.setSize(input->bytesPerRow());
  composer_ = dynamic_cast<RowComposer*>(input);
  rows_.initialize(from.height, size.height, false);
  if (size.width != from.width) {
    rowPixel_.reset(RowPixel::newRowPixel(dataModel()->bitsPerPixel()));
    rowPixel_->init(from.width, size.width);
    if (size.height > from.height) scaledRow_.setSize(bytesPerRow());
  }
  if (dataModel()->dataModelType() != DataModelAttributes::TypeBitonal) return;
  if (auto const* model = dynamic_cast<BitonalModel const*>(dataModel()))
    zeroIsDarker_ = model->darkerBit() == 0;
  complements_ = zeroIsDarker_ && size.width < from.width;
  if (size.height < from.height) {
    mergeStep_ = mergeStep(from.height / size.height);
    nextRow_.setSize(input->bytesPerRow());
  }
}

Scale::~Scale() = default;

int Scale::rowsRemaining() { return rows_.destinationLength - rowsDone_; }

void Scale::getNextRow(DataBuffer& row) {
  int const wanted =
      std::min(int(std::floor(rowsDone_ * rows_.ratio + 0.5)), rows_.sourceLength - 1);
  ++rowsDone_;
  bool const repeats = wanted == lastRow_;
  if (mergeStep_)
    mergeRows(wanted);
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

void Scale::mergeRows(int wanted) {
  int const first = lastRow_ + 1;
  readRow(std::min((first + mergeStep_ - 1) / mergeStep_ * mergeStep_, wanted));
  while (lastRow_ < wanted) {
    int const next = std::min(lastRow_ + mergeStep_, wanted);
    passRows(next, nextRow_);
    input(0)->getNextRow(nextRow_);
    lastRow_ = next;
    unsigned char* merged = inputRow_.dataPtr();
    unsigned char const* row = nextRow_.dataPtr();
    if (zeroIsDarker_)
      for (int i = 0; i < inputRow_.numBytes(); ++i) merged[i] &= row[i];
    else
      for (int i = 0; i < inputRow_.numBytes(); ++i) merged[i] |= row[i];
  }
}

void Scale::passRows(int end, DataBuffer& dropped) {
  while (++lastRow_ < end)
    if (composer_)
      composer_->skipNextRow();
    else
      input(0)->getNextRow(dropped);
}

}  // namespace Orvi
