#pragma once

#include <memory>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// Which input position an output position shows, along one axis.
struct Scaler {
  void initialize(int source, int destination, bool makeTable);
  /// From an index table to repeat counts.
  void setToExpanding();
  /// The first output position that shows an input position, or one behind the last.
  int firstOf(int sourcePosition) const;

  int sourceLength = 0;
  int destinationLength = 0;
  bool expanding = false;
  /// When expanding, how often each input position is repeated, else the input position
  /// of each output position.
  std::unique_ptr<int[]> table;
  double ratio = 0;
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

/// Single bits. Where the width shrinks, a set neighbour within the same byte sets the
/// output bit too, so that thin lines survive.
class RowPixelOne : public RowPixel {
 public:
  void init(int sourceWidth, int destinationWidth) override;
  /// Clears the destination: the other operations only set bits.
  void setRows(unsigned char* source, unsigned char* destination) override;
  void copyPixel(int sourcePosition, int destinationPosition) override;
  void scaleRow() override;

 private:
  void expandRow();
  void reduceRow();

  unsigned char const* masks_ = nullptr;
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
