#include <benchmark/benchmark.h>

#include <memory>
#include <numbers>

#include "bench/EndlessRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/transform/RotateFilter.h"

// A whole picture turned. Arguments: its edge in pixels, the angle in degrees. Small ones
// pass through a window of rows, large ones through a temporary image. Items are input
// pixels.

namespace {

using namespace Orvi;

template <typename Model>
void rotate(benchmark::State& state) {
  int const edge = int(state.range(0));
  double const angle = double(state.range(1)) * std::numbers::pi / 180;
  Model const model;
  for (auto _ : state) {
    std::unique_ptr<RowProviderInterface> const rows(
        newRotateFilter(new EndlessRows(model, edge), angle,
                        ImagePixel(model.pixelType()), Shear::Interpolated, false, true));
    DataBuffer row(rows->bytesPerRow());
    while (rows->rowsRemaining()) rows->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
  }
  state.SetItemsProcessed(state.iterations() * edge * edge);
}

void sizesAndAngles(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond);
  for (int edge : {1500, 8000})
    for (int angle : {2, 45, 90}) benchmark->Args({edge, angle});
}

BENCHMARK_TEMPLATE(rotate, RgbModel)->Apply(sizesAndAngles);
BENCHMARK_TEMPLATE(rotate, RgbGrayModel)->Apply(sizesAndAngles);
BENCHMARK_TEMPLATE(rotate, RgbGrayModel16i)->Apply(sizesAndAngles);
BENCHMARK_TEMPLATE(rotate, RgbModel16f)->Apply(sizesAndAngles);

}  // namespace
