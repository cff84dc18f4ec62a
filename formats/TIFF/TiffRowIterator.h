#pragma once

#include <cstdint>
#include <memory>

#include "formats/common/RowIteratorBase.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"

/// Rows of a frame, or of a part of it. Several iterators of a frame may take turns.
class TiffRowIterator : public CodecSupport::RegionRowIteratorBase<> {
 public:
  /// The rows of a directory on which the handle stands, read in the way that suits its
  /// layout. Both must outlive them.
  static std::unique_ptr<TiffRowIterator> create(TiffHandle& handle,
                                                 TiffLayout const& layout, int sample);

  /// Clears the row and throws when it can't be read.
  void getRow(Orvi::DataBuffer* row) override;

 protected:
  TiffRowIterator(TiffHandle& handle, TiffLayout const& layout);

  /// Fills a row with the columns of the region, or answers false.
  virtual bool readRow(std::int64_t row, std::uint8_t* pixels) = 0;

  TiffHandle& handle_;
  TiffLayout const& layout_;
};
