#pragma once

#include "core/base/Offset.h"
#include "filters/combine/CanvasFilter.h"

namespace OrviFilters {

/// A window of any size on an image; what lies outside the image is filled.
class ExpandFilter : public CanvasFilter {
 public:
  /// `origin` is where the window's first pixel lies in the input. `fill` is a pixel of
  /// the input's model, or an 8-bit colour.
  ExpandFilter(Orvi::RowProviderInterface* input, Orvi::Offset origin, Orvi::Size size,
               Orvi::ImagePixel fill);

 private:
  void drawInputs(Orvi::DataBuffer& row) override;

  Orvi::Offset origin_;
  Orvi::DataBuffer inputRow_;
};

}  // namespace OrviFilters
