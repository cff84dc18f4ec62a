/*
 * Times access to one shared picture through an ImageContext, by single pixels, by rows and by
 * squares of nine. Each benchmark hands run a visitor that goes over the picture once; run makes
 * the context, repeats the visitor and counts the pixels. The context outlives the iterations, so
 * a pass starts with the tiles that the last one left in it.
 */
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "core/image/CellRequestor.h"
#include "core/image/Image.h"
#include "core/image/ImageContext.h"

// A picture of 2048 x 2048 pixels of 32 bits, in tiles of 256, once through.

namespace {

using namespace Orvi;

constexpr int edge = 2048;

Image& picture() {
  // Made at the first call and never deleted. The writing benchmarks change this same picture, so
  // its pixels depend on what ran before.
  static auto& image = *[] {
    DataModel const model(DataModelAttributes::DataUnsigned, DataModelAttributes::Bits32,
                          32);
    return new Image(Size(edge, edge), &model,
                     ImagePixel(DataModelAttributes::PixelData32), DataModel::Tile256);
  }();
  return image;
}

/// The argument is the number of tiles that the context keeps.
template <typename Visit>
void run(benchmark::State& state, ImageContext::Access access, Visit visit) {
  // An edge spans 2048 / 256 = 8 tiles: an argument of 8 holds one row or column of tiles, 64 the
  // whole picture. Making and destroying the context stay outside the timed loop.
  std::unique_ptr<ImageContext> const context(
      picture().createContext(access, static_cast<int>(state.range(0))));
  for (auto _ : state) visit(*context);
  state.SetItemsProcessed(state.iterations() * edge * edge);
}

void readPixels(benchmark::State& state) {
  run(state, ImageContext::ReadOnly, [](ImageContext& context) {
    unsigned sum = 0;
    for (int y = 0; y < edge; ++y)
      for (int x = 0; x < edge; ++x) sum += context.get32(x, y);
    // Without a use of the sum the compiler could drop the reads. The sum is unsigned, so it may
    // wrap without harm.
    benchmark::DoNotOptimize(sum);
  });
}
BENCHMARK(readPixels)->Arg(8);

/// As a turned image is read: each pixel lies in the next row.
void readPixelsDownwards(benchmark::State& state) {
  run(state, ImageContext::ReadOnly, [](ImageContext& context) {
    unsigned sum = 0;
    for (int x = 0; x < edge; ++x)
      for (int y = 0; y < edge; ++y) sum += context.get32(x, y);
    benchmark::DoNotOptimize(sum);
  });
}
BENCHMARK(readPixelsDownwards)->Arg(8)->Arg(64);

void writePixels(benchmark::State& state) {
  run(state, ImageContext::ReadWrite, [](ImageContext& context) {
    for (int y = 0; y < edge; ++y)
      for (int x = 0; x < edge; ++x) context.put32(x, y, x);
  });
}
BENCHMARK(writePixels)->Arg(8);

void readRows(benchmark::State& state) {
  std::vector<unsigned> row(edge);
  run(state, ImageContext::ReadOnly, [&](ImageContext& context) {
    for (int y = 0; y < edge; ++y) context.getRow(y, 0, edge, row.data());
  });
}
BENCHMARK(readRows)->Arg(8)->Arg(64);

void writeRows(benchmark::State& state) {
  std::vector<unsigned> row(edge);
  run(state, ImageContext::ReadWrite, [&](ImageContext& context) {
    for (int y = 0; y < edge; ++y) context.putRow(y, 0, edge, row.data());
  });
}
BENCHMARK(writeRows)->Arg(8);

void readSquares(benchmark::State& state) {
  run(state, ImageContext::ReadOnly, [](ImageContext& context) {
    std::unique_ptr<CellRequestor> const cells(context.constructCellRequestor(3));
    unsigned cell[9], sum = 0;
    // The loops leave out the outermost pixels, so that the square of 3 x 3 around each centre
    // stays inside the picture. Element 4 is the middle of the nine.
    for (int y = 1; y < edge - 1; ++y)
      for (int x = 1; x < edge - 1; ++x) {
        cells->getCellAt(Offset(x, y), cell);
        sum += cell[4];
      }
    benchmark::DoNotOptimize(sum);
  });
}
BENCHMARK(readSquares)->Arg(8);

}  // namespace
