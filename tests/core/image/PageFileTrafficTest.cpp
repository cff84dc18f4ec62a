#include <gtest/gtest.h>

#include <cstdint>
#include <fstream>
#include <memory>
#include <string>

#include "core/image/TiledImage.h"
#include "core/pipeline/ImageFilter.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;

namespace {

/// Pixels that are numbered from the first to the last.
class NumberedPixels : public ImageFilter {
 public:
  explicit NumberedPixels(Size size)
      : size_(size), model_(DataModel::DataUnsigned, DataModel::Bits32, 32) {
    init(size, model_);
  }
  bool isValid() const override { return true; }
  int rowsRemaining() override { return size_.height - row_; }
  void getNextRow(DataBuffer& row) override {
    auto* const pixels = reinterpret_cast<std::int32_t*>(row.dataPtr());
    for (int i = 0; i < size_.width; ++i) pixels[i] = row_ * size_.width + i;
    ++row_;
  }

 private:
  Size const size_;
  DataModel const model_;
  int row_ = 0;
};

/// Bytes that this process has read from and written to files; 0 where nobody counts
/// them.
std::int64_t bytesMoved() {
  std::ifstream io("/proc/self/io");
  std::string name;
  std::int64_t count, sum = 0;
  while (io >> name >> count)
    if (name == "rchar:" || name == "wchar:") sum += count;
  return sum;
}

class PageFileTraffic : public testsupport::SessionTest,
                        public testing::WithParamInterface<bool> {
 protected:
  PageFileTraffic() : SessionTest(0, 8192) {}
};

}  // namespace

// 100 MB are turned in 8 MB, on the way out of an image or on the way in.
TEST_P(PageFileTraffic, IsAFewTimesTheImage) {
  int const edge = 5000;
  std::int64_t const before = bytesMoved();
  TiledImage image, turned;
  image.construct(new NumberedPixels({edge, edge}), 0, DataModel::TileAutomatic);
  turned.construct(image.read(image.size(), {0, 0}, GetParam() ? 6 : 0),
                   GetParam() ? 0 : 5, DataModel::TileAutomatic);
  std::unique_ptr<RowProviderInterface> const rows(turned.read(turned.size(), {0, 0}, 0));
  DataBuffer row(rows->bytesPerRow());
  int wrong = 0;
  for (int r = 0; r < edge; ++r) {
    rows->getNextRow(row);
    auto const* const pixels = reinterpret_cast<std::int32_t const*>(row.dataPtr());
    for (int i = 0; i < edge; ++i) wrong += pixels[i] != (edge - 1 - i) * edge + r;
  }
  EXPECT_EQ(wrong, 0);
  // Two images, each written and read once, are four times.
  EXPECT_LT(bytesMoved() - before, std::int64_t{4} * edge * edge * 8);
}

INSTANTIATE_TEST_SUITE_P(TurnedByReading, PageFileTraffic, testing::Bool());
