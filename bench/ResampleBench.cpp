/*
 * Times newResampleFilter from end to end on pictures that EndlessRows makes up. resize does the
 * work for both families: resample varies size and kernel with fast off, overview divides the edge
 * by a whole number with fast on. A chain yields its rows once, so each iteration builds a new one
 * and its set-up is part of the time.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "bench/EndlessRows.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbPaletteModel.h"
#include "core/transform/ResampleFilter.h"

// A whole picture of 4000 x 4000 pixels brought to another size. Arguments: the size in
// percent, the kernel. Items are input pixels, or output pixels where there are more.
// Overviews are made in the fast mode. Their argument is how many pixels become one along
// each axis.

namespace {

using namespace Orvi;

constexpr int edge = 4000;

void resize(benchmark::State& state, DataModel const& model, int to,
            Resample::FilterTypes kernel, bool fast) {
  for (auto _ : state) {
    std::unique_ptr<RowProviderInterface> const chain(newResampleFilter(
        new EndlessRows(model, edge), Size(to, to), kernel, fast, false, false, nullptr));
    DataBuffer row(chain->bytesPerRow());
    while (chain->rowsRemaining()) chain->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
  }
  // Shrinking counts the 4000 x 4000 input pixels. At 200 percent the output is larger, and 8000 x
  // 8000 is counted.
  auto const most = std::max(edge, to);
  state.SetItemsProcessed(state.iterations() * most * most);
}

template <typename Model>
void resample(benchmark::State& state) {
  // Multiplies before dividing, so that 10 percent gives 400 and not 0. The kernel travels as a
  // number and is cast back here.
  resize(state, Model(), int(edge * state.range(0) / 100),
         Resample::FilterTypes(state.range(1)), false);
}

void overview(benchmark::State& state, DataModel const& model) {
  // The division drops the fraction: 4000 / 12 gives 333.
  resize(state, model, int(edge / state.range(0)), Resample::Cubic, true);
}

// Three sizes by three kernels make nine runs for each pixel model.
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

void reductions(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond)->Arg(8)->Arg(10)->Arg(12)->Arg(20)->Arg(50);
}

// The model is passed as a captured argument because it may need constructor arguments, which the
// default-made Model() in resample can't have.
BENCHMARK_CAPTURE(overview, rgb, RgbModel(24))->Apply(reductions);
BENCHMARK_CAPTURE(overview, grey, RgbGrayModel())->Apply(reductions);
BENCHMARK_CAPTURE(overview, palette, RgbPaletteModel(256))->Apply(reductions);

}  // namespace
