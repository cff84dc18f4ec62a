#pragma once

#include <atomic>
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

  std::atomic<unsigned char>& flag(int row, int column) {
    return flags_[static_cast<std::size_t>(row) * columns_ + column];
  }

 private:
  TiledImage* image_;
  std::size_t count_;
  int columns_;
  std::unique_ptr<std::atomic<unsigned char>[]> flags_;
};

}  // namespace Orvi
