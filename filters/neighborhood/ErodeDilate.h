#pragma once

#include <cstdint>

#include "filters/neighborhood/WindowFilter.h"

namespace InternalFilters {

/// Lets one bit value grow into the pixels that have it as a neighbour.
///
/// The mask says which neighbours count, clockwise from 1, upper left, to 128, left. The
/// first and the last row repeat beyond the image; nothing grows in from its sides. Rows
/// that don't convert to bits stay the caller's, and the filter is not valid.
class GrowBits : public WindowFilter {
 protected:
  GrowBits(Orvi::RowProviderInterface* input, unsigned char mask, int growingBit);

 private:
  void filterRow(Window rows, std::uint8_t* out) override;

  unsigned char mask_;
  int growingBit_;
};

/// Shrinks the areas of 1, whichever colour that is.
class Erode : public GrowBits {
 public:
  Erode(Orvi::RowProviderInterface* input, unsigned char mask);
};

/// Widens the areas of 1, whichever colour that is.
class Dilate : public GrowBits {
 public:
  Dilate(Orvi::RowProviderInterface* input, unsigned char mask);
};

class ErodeDilate {
 public:
  enum Filter : std::int32_t { Erosion, Dilation, Opening, Closing };

  /// Each step of the filter, `iterations` times. It works on 1, which is white in many
  /// files: BitonalModel::darkerBit tells. Opening removes specks of 1, Closing those of
  /// 0. With nothing to do it answers the input. A first stage that is not valid is
  /// answered as it is.
  static Orvi::RowProviderInterface* newFilter(Orvi::RowProviderInterface* input,
                                               Filter filter, unsigned char mask,
                                               int iterations);
};

}  // namespace InternalFilters
