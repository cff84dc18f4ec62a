#pragma once

#include "core/base/ImagePixel.h"
#include "core/model/RgbColor.h"

namespace OrviFilters {

/// A change of 8-bit colours, which a ColorAdjustFilter applies to rows.
class ColorAdjustInterface {
 public:
  virtual ~ColorAdjustInterface() = default;
  /// Pixels other than 8-bit grey and RGB come out as they go in.
  virtual void adjustColor(Orvi::ImagePixel in, Orvi::ImagePixel& out) const = 0;
  /// Red is byte 0; alpha stays.
  virtual void adjustColors(int count, Orvi::RgbColor* colors) const = 0;
  virtual void adjustColors(int count, unsigned char* grays) const = 0;
  virtual bool hasAdjustment() const = 0;
  /// The copy is the caller's.
  virtual ColorAdjustInterface* clone() const = 0;
};

}  // namespace OrviFilters
