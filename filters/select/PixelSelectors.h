#pragma once

#include <cstdint>
#include <vector>

#include "core/base/ImagePixel.h"
#include "core/image/ImageContext.h"
#include "filters/select/PixelSelectorInterface.h"

namespace OrviFilters {

// Each leaves isSelectable to the client. The contexts stay the client's, and must be
// open for writing where the selector writes.

/// Paints what is selected.
class FillPixelSelectorBase : public PixelSelectorInterface {
 public:
  FillPixelSelectorBase(Orvi::ImageContext* context, Orvi::ImagePixel fill);

  void setSelected(int y, int x, int count) override;
  void flush() override;
  /// Whether it has the fill's value.
  bool alreadySelected(int x, int y) override;

 protected:
  Orvi::ImageContext* context_;
  Orvi::ImagePixel fill_;
};

/// Copies what is selected to the same place in the target, and paints it in the source.
class CutPixelSelectorBase : public PixelSelectorInterface {
 public:
  CutPixelSelectorBase(Orvi::ImageContext* source, Orvi::ImagePixel fill,
                       Orvi::ImageContext* target);

  void setSelected(int y, int x, int count) override;
  void flush() override;
  /// Whether the source has the fill's value.
  bool alreadySelected(int x, int y) override;

 protected:
  Orvi::ImageContext* source_;
  Orvi::ImageContext* target_;
  Orvi::ImagePixel fill_;

 private:
  std::vector<std::uint8_t> run_;
};

/// Copies what is selected to the same place in the target.
class CopyPixelSelectorBase : public PixelSelectorInterface {
 public:
  /// `unselected` is what the target holds where nothing has been copied.
  CopyPixelSelectorBase(Orvi::ImageContext* source, Orvi::ImageContext* target,
                        Orvi::ImagePixel unselected);

  void setSelected(int y, int x, int count) override;
  void flush() override;
  bool alreadySelected(int x, int y) override;

 protected:
  Orvi::ImageContext* source_;
  Orvi::ImageContext* target_;
  Orvi::ImagePixel unselected_;

 private:
  std::vector<std::uint8_t> run_;
};

}  // namespace OrviFilters
