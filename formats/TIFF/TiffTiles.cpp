#include "formats/TIFF/TiffTiles.h"

#include <utility>

namespace {

/// They keep decoders and buffers, and hosts have many images open.
constexpr std::size_t mostTwinsKept = 3;

}  // namespace

struct TiffTiles::Twin {
  Twin(std::unique_ptr<TiffHandle> newHandle, TiffLayout const& layout, int sample)
      : handle(std::move(newHandle)), blocks(*handle, layout, sample) {}

  std::unique_ptr<TiffHandle> handle;
  TiffBlocks blocks;
};

TiffTiles::TiffTiles(TiffHandle& handle, TiffLayout const& layout, int sample)
    : handle_(handle),
      layout_(layout),
      sample_(sample),
      blocks_(handle, layout, sample) {}

TiffTiles::~TiffTiles() = default;

bool TiffTiles::readPixels(std::int64_t row, std::int64_t column, std::uint8_t* pixels) {
  std::unique_lock lock(blocksLock_, std::try_to_lock);
  if (!lock) {
    if (auto twin = takeTwin()) {
      bool const isRead = twin->blocks.readPixels(row, column, pixels);
      giveBack(std::move(twin));
      return isRead;
    }
    lock.lock();
  }
  return blocks_.readPixels(row, column, pixels);
}

std::unique_ptr<TiffTiles::Twin> TiffTiles::takeTwin() {
  {
    std::scoped_lock const lock(twinsLock_);
    if (!twins_.empty()) {
      auto twin = std::move(twins_.back());
      twins_.pop_back();
      return twin;
    }
  }
  auto handle = handle_.twin();
  // This tells libtiff how colours are wanted. The sizes stay those of the first: the
  // file can have changed.
  if (!handle || !readTiffLayout(handle->get())) return nullptr;
  return std::make_unique<Twin>(std::move(handle), layout_, sample_);
}

void TiffTiles::giveBack(std::unique_ptr<Twin> twin) {
  std::scoped_lock const lock(twinsLock_);
  if (twins_.size() < mostTwinsKept) twins_.push_back(std::move(twin));
}
