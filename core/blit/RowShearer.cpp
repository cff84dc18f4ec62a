/*
 * Shifts pixel values by a fraction of a pixel: a table says how much of a value leaves for the
 * neighbour, and the rest stays. `shear` carries that part along one row in a local variable,
 * `shearDown` from one row to the next in a buffer of the caller's. The two classes bind these
 * templates to single bytes and to pixels of four channels, and `newRowShearer` chooses between
 * them.
 */
#include "core/blit/RowShearer.h"

#include <array>
#include <cstdlib>

#include "core/blit/PixelAccess.h"

namespace {

std::uint8_t moved(std::uint8_t pixel, unsigned char const* table) {
  return table[pixel];
}

// Looks up the four channels separately in the same table. The cast keeps the top one from being
// shifted into the sign of an `int`.
std::uint32_t moved(std::uint32_t pixel, unsigned char const* table) {
  return table[pixel & 0xFF] | table[pixel >> 8 & 0xFF] << 8 |
         table[pixel >> 16 & 0xFF] << 16 | std::uint32_t(table[pixel >> 24]) << 24;
}

/// Four channels are one sum: what moves is never more than there is, so none spills
/// over.
template <typename Pixel>
void shear(unsigned char* dst, unsigned char const* src, unsigned char const* table,
           int count) {
  // Goes from right to left: the last pixel receives nothing, and what leaves pixel 0 is dropped.
  // If the table moves 25 of 100 and 50 of 200, the row 100, 200 becomes 125, 150.
  Pixel carry = 0;
  for (int x = count - 1; x >= 0; --x) {
    Pixel const pixel = Orvi::loadPixel<Pixel>(src, x);
    Pixel const part = moved(pixel, table);
    // At 32 bits `carry + pixel` may wrap for a moment; the subtraction brings it back.
    Orvi::storePixel<Pixel>(dst, x, carry + pixel - part);
    carry = part;
  }
}

// `carry` outlives the call, so the rows of a picture must come in order, with `carry` cleared
// before the first. `tables` holds 256 bytes for each pixel across, not for each channel.
template <typename Pixel>
void shearDown(unsigned char* dst, unsigned char const** rows, int const* rowIndex,
               unsigned char const* tables, unsigned char* carry, int count) {
  for (int x = 0; x < count; ++x, tables += 256) {
    Pixel const pixel = Orvi::loadPixel<Pixel>(rows[rowIndex[x]], x);
    Pixel const part = moved(pixel, tables);
    Orvi::storePixel<Pixel>(dst, x, Orvi::loadPixel<Pixel>(carry, x) + pixel - part);
    Orvi::storePixel<Pixel>(carry, x, part);
  }
}

}  // namespace

class EightBitRowShearer : public Orvi::RowShearer {
 public:
  explicit EightBitRowShearer(int rowBytes) : rowBytes_(rowBytes) {}

  void shearRow(unsigned char* dst, unsigned char const* src,
                unsigned char const* table) override {
    shear<std::uint8_t>(dst, src, table, rowBytes_);
  }
  void vshearRow(unsigned char* dst, unsigned char const** rows, int const* rowIndex,
                 unsigned char const* tables, unsigned char* carry) override {
    shearDown<std::uint8_t>(dst, rows, rowIndex, tables, carry, rowBytes_);
  }
  void* allocate(int bytes) override {
    int const own = static_cast<int>(row_.size());
    // The built-in row serves only if both the row size and the request fit in 1024 bytes. It is
    // the same memory at each call, so it holds one row at a time.
    return rowBytes_ <= own && bytes <= own ? row_.data() : std::malloc(bytes);
  }
  void deallocate(void* row) override {
    // The address tells the built-in row, which must not be freed, from one made by `malloc`.
    if (row != row_.data()) std::free(row);
  }

 private:
  int const rowBytes_;
  std::array<unsigned char, 1024> row_;
};

class ThirtyTwoBitRowShearer : public Orvi::RowShearer {
 public:
  explicit ThirtyTwoBitRowShearer(int rowBytes) : pixels_(rowBytes / 4) {}

  void shearRow(unsigned char* dst, unsigned char const* src,
                unsigned char const* table) override {
    shear<std::uint32_t>(dst, src, table, pixels_);
  }
  void vshearRow(unsigned char* dst, unsigned char const** rows, int const* rowIndex,
                 unsigned char const* tables, unsigned char* carry) override {
    shearDown<std::uint32_t>(dst, rows, rowIndex, tables, carry, pixels_);
  }
  void* allocate(int bytes) override { return std::malloc(bytes); }
  void deallocate(void* row) override { std::free(row); }

 private:
  int const pixels_;
};

// The caller owns the result.
Orvi::RowShearer* newRowShearer(Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
                                int rowBytes) {
  if (bitsPerPixel == Orvi::DataModelAttributes::Bits8)
    return new EightBitRowShearer(rowBytes);
  if (bitsPerPixel == Orvi::DataModelAttributes::Bits32)
    return new ThirtyTwoBitRowShearer(rowBytes);
  return nullptr;
}
