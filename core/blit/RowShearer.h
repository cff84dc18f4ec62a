#pragma once

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// Moves rows by a part of a pixel. A table of 256 bytes tells for each value how much of
/// it goes to the neighbouring pixel.
class RowShearer {
 public:
  virtual ~RowShearer() = default;

  /// Moves towards the left. `dst` may be `src` or lie behind it.
  virtual void shearRow(unsigned char* dst, unsigned char const* src,
                        unsigned char const* table) = 0;
  /// Moves downward: each column reads its own of the `rows` and has its own table.
  /// `carry`, a row of the caller's, holds what each column still has to receive.
  virtual void vshearRow(unsigned char* dst, unsigned char const** rows,
                         int const* rowIndex, unsigned char const* tables,
                         unsigned char* carry) = 0;

  /// Scratch memory for one row, given back through `deallocate`.
  virtual void* allocate(int bytes) = 0;
  virtual void deallocate(void* row) = 0;
};

}  // namespace Orvi

extern "C" {

/// For 8 and 32 bits; null for every other size.
Orvi::RowShearer* newRowShearer(Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
                                int rowBytes);
}
