/*
 * Keeps rows in zeroed bands of about 4 MB, or one row if that is longer.
 */
#include "formats/PNG/PngRowStore.h"

#include <algorithm>

namespace {

constexpr int bandBytes = 4 * 1024 * 1024;

}  // namespace

PngRowStore::PngRowStore(int rows, int rowBytes)
    : rowBytes_(rowBytes), bandRows_(std::clamp(bandBytes / rowBytes, 1, rows)) {}

std::uint8_t* PngRowStore::row(int index) {
  // With 10000 rows of 1000 bytes, a band has 4194 rows and row 5000 is row 806 of band 1.
  std::size_t const band = index / bandRows_;
  while (bands_.size() <= band) {
    Orvi::DataBuffer& added = bands_.emplace_back(bandRows_ * rowBytes_);
    std::fill_n(added.dataPtr(), added.numBytes(), 0);
  }
  return bands_[band].dataPtr() + index % bandRows_ * rowBytes_;
}
