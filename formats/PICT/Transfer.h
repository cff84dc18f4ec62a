#pragma once

#include "formats/PICT/PictRecords.h"

namespace Pict {

/// How the pixels of a copy combine with those under them. The foreground is black and
/// the background white.
class Transfer {
 public:
  Transfer(int mode, RGBColour const& opColour);

  /// Then the source just takes the destination's place.
  bool isPlainCopy() const;
  void transfer(RGBColour const& source, RGBColour& destination) const;

 private:
  int mode_;
  RGBColour opColour_;
};

}  // namespace Pict
