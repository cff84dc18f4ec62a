#pragma once

#include <atomic>
#include <cstddef>
#include <memory>

#include "core/image/ImageReactorInterface.h"

namespace Orvi {

class TiledImage;

/// Remembers which tiles were written since a context read them last.
class TileModifiedReactor : public ImageReactorInterface {
 public:
  /// Registers itself with the image until it is destroyed.
  explicit TileModifiedReactor(TiledImage* image);
  ~TileModifiedReactor() override;

  /// Called by whoever wrote the tile, in any thread.
  void onModified(int row, int column) override;

  std::atomic<bool>& flag(int row, int column) {
    return flags_[static_cast<std::size_t>(row) * columns_ + column];
  }

 private:
  TiledImage* image_;
  int columns_ = 0;
  std::unique_ptr<std::atomic<bool>[]> flags_;
};

}  // namespace Orvi
