#pragma once

#include <array>
#include <cstdint>

#include "core/base/ImagePixel.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Gives all transparent pixels of grey, palette and RGBA rows one colour, so that a
/// paste can leave them out by their value. Greys and palettes are transparent when they
/// are less than half visible.
class KeyColorMapper : public ImageFilter {
 public:
  explicit KeyColorMapper(RowProviderInterface* input);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  void convertColor(ImagePixel& color) const override;
  /// The colour that transparent pixels now have.
  virtual ImagePixel getKeyColor() const;

  /// Whether pixels of the model can be transparent.
  static bool hasAlpha(DataModel const* model);

 private:
  std::int32_t rows_ = 0;
  std::int32_t width_ = 0;
  std::int32_t delivered_ = 0;
  ImagePixel key_;
  /// For opaque pixels that look like the key.
  ImagePixel replacement_;
  DataModelAttributes::DataModelType modelType_;
  std::array<std::uint8_t, 256> remap_{};
  bool active_ = false;
};

}  // namespace Orvi
