#include <benchmark/benchmark.h>

#include <memory>
#include <numbers>

#include "bench/EndlessRows.h"
#include "core/image/Image.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbModel.h"
#include "core/transform/ImageView.h"

// A screen of 1600 x 1000 pixels that shows the middle of a picture of 8000 x 8000.
// Arguments: the size of its pixels in percent, the angle and the slant in degrees. Items
// are pixels of the screen.

namespace {

using namespace Orvi;

template <typename Model>
void view(benchmark::State& state) {
  constexpr double degree = std::numbers::pi / 180;
  Size const screen(1600, 1000);
  Image const image(new EndlessRows(Model(), 8000), DataModel::TileAutomatic);
  ImageView view(image, screen);
  view.scaleBy(double(state.range(0)) / 100);
  view.rotateBy(double(state.range(1)) * degree);
  Vector2d yAxis = view.yAxis();
  view.setByVectors(view.origin(), view.xAxis(),
                    yAxis.rotate(double(state.range(2)) * degree));
  Point2d const middle = view.transform({4000, 4000});
  view.moveTo({800 - middle.x, 500 - middle.y});
  for (auto _ : state) {
    std::unique_ptr<RowProviderInterface> const rows(
        view.getViewedImageData(Resample::Cubic, true, ImageView::Interpolated));
    DataBuffer row(rows->bytesPerRow());
    while (rows->rowsRemaining()) rows->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
  }
  state.SetItemsProcessed(state.iterations() * screen.width * screen.height);
}

void scalesAndAngles(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond);
  for (int percent : {12, 100, 700})
    for (auto const& [angle, slant] : {std::pair(0, 0), {90, 0}, {20, 0}, {20, 10}})
      benchmark->Args({percent, angle, slant});
}

BENCHMARK_TEMPLATE(view, RgbModel)->Apply(scalesAndAngles);
BENCHMARK_TEMPLATE(view, BitonalModel)->Apply(scalesAndAngles);

}  // namespace
