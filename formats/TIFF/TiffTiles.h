#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "formats/TIFF/TiffBlocks.h"

/// The tiles of a directory for several threads at once. libtiff decodes one at a time
/// with a handle, so who comes while that is in use gets another.
class TiffTiles {
 public:
  /// Of the directory on which the handle stands. Both must outlive them.
  TiffTiles(TiffHandle& handle, TiffLayout const& layout, int sample);
  ~TiffTiles();

  /// As TiffBlocks does.
  bool readPixels(std::int64_t row, std::int64_t column, std::uint8_t* pixels);

 private:
  struct Twin;

  std::unique_ptr<Twin> takeTwin();
  void giveBack(std::unique_ptr<Twin> twin);

  TiffHandle const& handle_;
  TiffLayout const& layout_;
  int sample_;
  std::mutex blocksLock_;
  TiffBlocks blocks_;  // under blocksLock_
  std::mutex twinsLock_;
  std::vector<std::unique_ptr<Twin>> twins_;  // not in use; under twinsLock_
};
