#pragma once

namespace OrviFilters {

/// What an ExplodeSelect asks and tells about pixels.
class PixelSelectorInterface {
 public:
  virtual ~PixelSelectorInterface() = default;
  /// Has to be false once the pixel is selected, or the fill doesn't end. It may be asked
  /// more than once.
  virtual bool isSelectable(int x, int y) = 0;
  /// The row comes first.
  virtual void setSelected(int y, int x, int count) = 0;
  /// The selection is complete.
  virtual void flush() = 0;
  virtual bool alreadySelected(int x, int y) = 0;
};

}  // namespace OrviFilters
