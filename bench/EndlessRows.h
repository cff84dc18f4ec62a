/*
 * Supplies square pictures of any edge as a row source for other benchmarks, copying each row from
 * a small block of noise made once in the constructor.
 */
#pragma once

#include <cstring>
#include <memory>
#include <vector>

#include "core/pipeline/WholeRows.h"

namespace Orvi {

/// A few rows over and over, as fast as memory gives them.
class EndlessRows : public WholeRows {
 public:
  EndlessRows(DataModel const& model, int edge)
      : edge_(edge), model_(model.clone()), pixels_(edge * 16 + 8192) {
    bool const bitonal = model.dataModelType() == DataModelAttributes::TypeBitonal;
    bool const isRgb = model.dataModelType() == DataModelAttributes::TypeRgb;
    bool const floats = model.dataType() == DataModelAttributes::DataFloat;
    for (std::size_t i = 0; i < pixels_.size(); ++i) {
      unsigned const noise = unsigned(i) * 2654435761u >> 13;
      pixels_[i] = !bitonal ? noise & 0x3F : noise % 16 == 0 ? 0x18 : 0;
      // On a little-endian machine this is the top byte of a float; with the others at most 0x3F,
      // grey values lie from 2 to just below 3.
      if (floats && i % 4 == 3) pixels_[i] = 0x40;
      if (isRgb && i % 4 == 3) pixels_[i] = 255;
    }
  }

  void getNextRow(DataBuffer& row) override {
    // Rows start at one of eight offsets, 0 to 7168, so the 8192 extra bytes leave room for 16
    // bytes a pixel. Callers must stop when rowsRemaining is 0: a negative count would give a
    // negative offset.
    std::memcpy(row.dataPtr(), &pixels_[remaining_-- % 8 * 1024], bytesPerRow());
  }
  int rowsRemaining() override { return remaining_; }
  Size size() const override { return Size(edge_, edge_); }
  DataModel const* dataModel() const override { return model_.get(); }

 private:
  int edge_;
  std::unique_ptr<DataModel> model_;
  std::vector<unsigned char> pixels_;
  int remaining_ = edge_;
};

}  // namespace Orvi
