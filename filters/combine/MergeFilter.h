#pragma once

#include <memory>
#include <vector>

#include "core/base/Offset.h"
#include "filters/combine/CanvasFilter.h"

namespace InternalFilters {

/// Lays the spans of its inputs over a background, later ones on top. It converts no
/// rows, and is valid once it has an input.
class MergeFilter : public OrviFilters::CanvasFilter {
 public:
  /// The background is a pixel of the model, or an 8-bit colour.
  MergeFilter(Orvi::Size size, Orvi::DataModel const& model, Orvi::ImagePixel background);

  bool isValid() const override;

  /// False for an input that lies outside or has another pixel size: it stays the
  /// caller's.
  bool appendInput(Orvi::RowProviderInterface* input, Orvi::Offset offset);
  /// Leaves out the pixels that equal the key, and of single bits 0, whatever the key.
  /// Colours with an alpha need none: they are laid over what is there, as a paste does.
  bool appendInput(Orvi::RowProviderInterface* input, Orvi::Offset offset,
                   Orvi::ImagePixel key);

 private:
  struct Input {
    Orvi::RowProviderInterface* rows;
    Orvi::Offset offset;
    Orvi::DataBuffer row;
    std::unique_ptr<Orvi::PixelCopier> copier;
  };

  bool append(Orvi::RowProviderInterface* input, Orvi::Offset offset,
              Orvi::ImagePixel const* key);
  void drawInputs(Orvi::DataBuffer& row) override;

  std::vector<Input> placed_;
};

}  // namespace InternalFilters
