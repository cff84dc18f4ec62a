#pragma once

#include "formats/common/read/GridRowIteratorBase.h"

class DEMDataSet;

/// A profile a row, with voids before and after it.
class DemRowIteratorData32 : public CodecSupport::GridRowIteratorBase {
 public:
  /// `rows` counts the profiles.
  DemRowIteratorData32(DEMDataSet const* dataSet, int rows, int columns);

 private:
  bool readRow(int row, std::span<std::uint8_t> pixels) override;

  DEMDataSet const* const dataSet_;
};

/// The same in grey: 0 for voids, 50 to 255 for the range that the header tells.
class DemRowIteratorThumb : public CodecSupport::GridRowIteratorBase {
 public:
  DemRowIteratorThumb(DEMDataSet const* dataSet, int rows, int columns);

 private:
  bool readRow(int row, std::span<std::uint8_t> pixels) override;

  DEMDataSet const* const dataSet_;
};
