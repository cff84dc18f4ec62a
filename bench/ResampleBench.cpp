#include <benchmark/benchmark.h>

#include <memory>

#include "bench/EndlessRows.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/transform/ResampleFilter.h"

// A whole picture of 4000 x 4000 pixels brought to another size. Arguments: the size in
// percent, the kernel. Items are input pixels, or output pixels where there are more.

namespace {

using namespace Orvi;

constexpr int edge = 4000;

template <typename Model>
void resample(benchmark::State& state) {
  int const to = int(edge * state.range(0) / 100);
  for (auto _ : state) {
    std::unique_ptr<RowProviderInterface> const chain(newResampleFilter(
        new EndlessRows(Model(), edge), Size(to, to),
        Resample::FilterTypes(state.range(1)), false, false, false, nullptr));
    DataBuffer row(chain->bytesPerRow());
    while (chain->rowsRemaining()) chain->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
  }
  auto const most = std::max(edge, to);
  state.SetItemsProcessed(state.iterations() * most * most);
}

void sizesAndKernels(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond);
  for (int percent : {10, 50, 200})
    for (int kernel : {Resample::NearestNeighbor, Resample::Triangle, Resample::Lanczos3})
      benchmark->Args({percent, kernel});
}

BENCHMARK_TEMPLATE(resample, RgbModel)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbGrayModel)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbGrayModel16i)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbGrayModel32f)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbModel16f)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, BitonalModel)->Apply(sizesAndKernels);

}  // namespace
