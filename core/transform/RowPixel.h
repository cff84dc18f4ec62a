#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// Which input position an output position shows, along one axis: that under its middle.
struct Scaler {
  void initialize(int source, int destination, bool makeTable);
  /// From an index table to repeat counts.
  void setToExpanding();
  int shownAt(int destinationPosition) const;
  /// The first output position that shows an input position, or one behind the last.
  int firstOf(int sourcePosition) const;
  /// The last input position that an output position stands for.
  int lastWithin(int destinationPosition) const;

  int sourceLength = 0;
  int destinationLength = 0;
  bool expanding = false;
  /// When expanding, how often each input position is repeated, else the input position
  /// of each output position.
  std::unique_ptr<int[]> table;
};

/// Scales one row after the other by nearest neighbour.
class RowPixel {
 public:
  virtual ~RowPixel();

  virtual void init(int sourceWidth, int destinationWidth) = 0;
  virtual void setRows(unsigned char* source, unsigned char* destination) = 0;
  virtual void copyPixel(int sourcePosition, int destinationPosition) = 0;
  virtual void scaleRow() = 0;

  /// Null for a size that doesn't exist.
  static RowPixel* newRowPixel(DataModelAttributes::BitsPerPixel bitsPerPixel);

 protected:
  Scaler scaler_;
  unsigned char* source_ = nullptr;
  unsigned char* destination_ = nullptr;
};

/// From here on bits that get smaller lose some of their lines: with all of them, text
/// would clot. Below an eighth there is no text, and all count again.
inline constexpr int mostMerged = 3;
inline constexpr int clotting = 8;

/// Single bits. Where the width shrinks, output bits are set where one of the columns
/// that they stand for is, so that thin lines survive.
class RowPixelOne : public RowPixel {
 public:
  /// Without `merges` the columns are picked, as those of other pixels.
  explicit RowPixelOne(bool merges = true) : merges_(merges) {}

  void init(int sourceWidth, int destinationWidth) override;
  /// Clears the destination: the other operations only set bits.
  void setRows(unsigned char* source, unsigned char* destination) override;
  void copyPixel(int sourcePosition, int destinationPosition) override;
  void scaleRow() override;

 private:
  struct Columns {
    int first, count;
  };
  struct Window {
    int byte;
    std::uint32_t mask;  // as the bytes lie
  };

  void expandRow();
  void reduceRow();

  bool merges_;
  // What decides for an output bit, when the width shrinks: the columns, or the same as
  // bits from a byte on.
  std::vector<Columns> columns_;
  std::vector<Window> windows_;
};

template <typename Pixel>
class RowPixelOf : public RowPixel {
 public:
  void init(int sourceWidth, int destinationWidth) override;
  void setRows(unsigned char* source, unsigned char* destination) override;
  void copyPixel(int sourcePosition, int destinationPosition) override;
  void scaleRow() override;
};

struct _ORVI_DATA128;
using RowPixelEight = RowPixelOf<unsigned char>;
using RowPixelSixteen = RowPixelOf<unsigned short>;
using RowPixelThirtyTwo = RowPixelOf<unsigned int>;
using RowPixelSixtyFour = RowPixelOf<unsigned long long>;
using RowPixelOneTwentyEight = RowPixelOf<_ORVI_DATA128>;

}  // namespace Orvi
