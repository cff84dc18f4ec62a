/*
 * Lets four threads read views of one shared image at the same time and compares their pixels with
 * results obtained before the threads started. Each call of look makes its own view, so the image
 * is the one object they share.
 */
#include <thread>

#include "core/image/Image.h"
#include "core/model/RgbGrayModel.h"
#include "core/transform/ImageView.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;

namespace {

class ViewThreads : public testsupport::SessionTest {};

TEST_F(ViewThreads, SeveralLookAtOneImage) {
  Size const size(1500, 1000);
  // A row of 1500 8-bit pixels is padded to 1504 bytes.
  Image const image(new testsupport::MemoryRows(size, RgbGrayModel(),
                                                testsupport::randomBytes(1504 * 1000, 1)),
                    DataModel::TileAutomatic);
  // A strip through a slanted image, and a turned one.
  auto const look = [&](Vector2d const& yAxis) {
    ImageView view(image, {1300, 90});
    view.setByVectors({-10, -400}, {1480, 240}, yAxis);
    return testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
        view.getViewedImageData(Resample::Cubic, true, ImageView::Interpolated)));
  };
  Vector2d const yAxes[] = {{100, 990}, {-160, 987}};
  std::vector<std::uint8_t> const expected[] = {look(yAxes[0]), look(yAxes[1])};
  std::vector<std::thread> threads;
  // Even and odd threads use different axes, so unlike views overlap in time.
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&, i] {
      for (int k = 0; k < 5; ++k) EXPECT_EQ(look(yAxes[i % 2]), expected[i % 2]);
    });
  for (std::thread& thread : threads) thread.join();
}

}  // namespace
