#include "core/transform/Orient.h"

#include <utility>

#include "core/image/ImageConstructionException.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/transform/ReorientFilter.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::MemoryRows;

namespace {

/// The upright pixel that row `r` has at position `i` in an orientation.
std::pair<int, int> uprightOf(int orientation, Size upright, int r, int i) {
  int const w = upright.width - 1;
  int const h = upright.height - 1;
  std::pair<int, int> const places[] = {{i, r}, {w - i, r}, {i, h - r}, {w - i, h - r},
                                        {r, i}, {w - r, i}, {r, h - i}, {w - r, h - i}};
  return places[orientation];
}

class Oriented : public testsupport::SessionTest,
                 public testing::WithParamInterface<int> {};

TEST_P(Oriented, RowsAreTurnedAndBack) {
  auto const orientation = Orientation(GetParam());
  // In memory, and on several tiles.
  for (Size const upright : {Size(3, 2), Size(64, 1), Size(700, 530)}) {
    RgbModel const model;
    auto const pixels = testsupport::randomBytes(
        std::size_t(DataModel::bytesPerRow(upright.width, model.bitsPerPixel())) *
            upright.height,
        1);
    auto const pixelAt = [](std::vector<std::uint8_t> const& rows, int width, int x,
                            int y) {
      int const stride = DataModel::bytesPerRow(width, DataModelAttributes::Bits32);
      std::uint32_t pixel;
      std::memcpy(&pixel, &rows[std::size_t(y) * stride + 4 * x], 4);
      return pixel;
    };

    auto orient =
        std::make_unique<Orient>(new MemoryRows(upright, model, pixels), orientation);
    Size const size = orient->size();
    ASSERT_EQ(size, orientation < 4 ? upright : Size(upright.height, upright.width));
    ASSERT_EQ(orient->rowsRemaining(), size.height);
    auto const rows = collectRows(std::move(orient));
    for (int r = 0; r < size.height; ++r)
      for (int i = 0; i < size.width; ++i) {
        auto const [x, y] = uprightOf(orientation, upright, r, i);
        ASSERT_EQ(pixelAt(rows, size.width, i, r), pixelAt(pixels, upright.width, x, y))
            << "row " << r << ", pixel " << i;
      }

    auto const back = collectRows(
        std::make_unique<ReorientFilter>(new MemoryRows(size, model, rows), orientation));
    for (int y = 0; y < upright.height; ++y)
      for (int x = 0; x < upright.width; ++x)
        ASSERT_EQ(pixelAt(back, upright.width, x, y),
                  pixelAt(pixels, upright.width, x, y))
            << x << ", " << y;
  }
  EXPECT_EQ(MemoryRows::alive(), 0);
}

INSTANTIATE_TEST_SUITE_P(, Oriented, testing::Range(0, 8));

class Orienting : public testsupport::SessionTest {};

TEST_F(Orienting, FailuresDeleteTheInput) {
  auto const empty = [] { return new MemoryRows(Size(0, 0), RgbGrayModel()); };
  using testsupport::typeThrownBy;
  EXPECT_EQ(typeThrownBy<ImageConstructionException>(
                [&] { Orient(empty(), OrientationMirrored); }),
            2);
  EXPECT_EQ(typeThrownBy<ImageConstructionException>(
                [&] { ReorientFilter(empty(), OrientationMirrored); }),
            2);
  auto* broken = new MemoryRows(Size(9, 9), RgbGrayModel());
  broken->failingAt(4);
  EXPECT_NE(testsupport::thrownBy([&] { ReorientFilter(broken, OrientationTransposed); }),
            nullptr);
  EXPECT_EQ(MemoryRows::alive(), 0);
}

}  // namespace
