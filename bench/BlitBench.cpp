/*
 * Times the row copiers on a square tile in memory. Tile turns a benchmark's three arguments into
 * a pixel format, an order and two buffers; stitch and split build their copier from it and set
 * the position before each line they transfer. blend needs no Tile and passes the whole area in
 * one call. ClobberMemory after a transfer keeps the compiler from dropping the writes.
 */
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "core/blit/PixelColumnCopier.h"
#include "core/blit/PixelCopier.h"
#include "core/blit/RowSplitter.h"
#include "core/blit/RowStitcher.h"

// A tile of 256 x 256 pixels, row by row. Arguments: pixel size, order, transparent.

namespace {

using Bits = Orvi::DataModelAttributes::BitsPerPixel;

constexpr int edge = 256;

struct Tile {
  explicit Tile(benchmark::State& newState) : state(newState) {
    // The store keeps bits 13 to 20 of the product, so the noise is the same in every run: byte 1
    // is 2654435761 >> 13 = 324027, cut to 187.
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = i * 2654435761u >> 13;
  }
  // Runs when the benchmark function returns, after the last iteration. The copier is declared
  // later than the Tile and so goes first, while key still exists.
  ~Tile() { state.SetItemsProcessed(state.iterations() * edge * edge); }

  benchmark::State& state;
  Bits const bits = static_cast<Bits>(state.range(0));
  int const order = static_cast<int>(state.range(1));
  bool const transparent = state.range(2) != 0;
  Orvi::ImagePixel const key{static_cast<Orvi::DataModelAttributes::PixelType>(bits)};
  // The shift gives no size below 8 bits, so Bits1 has its own branch. A value of 3 gives 8 << 2 =
  // 32 bits and 1024 bytes a row.
  int const rowBytes = edge * (bits == Bits::Bits1 ? 1 : 8 << (bits - 1)) / 8;
  std::vector<unsigned char> pixels = std::vector<unsigned char>(rowBytes * edge);
  std::vector<unsigned char> row = std::vector<unsigned char>(rowBytes + 64);
};

void stitch(benchmark::State& state) {
  Tile tile(state);
  std::unique_ptr<Orvi::RowStitcher> const stitcher(
      newRowStitcher(tile.bits, static_cast<Orvi::RowStitcher::Progression>(tile.order),
                     tile.transparent, &tile.key));
  for (auto _ : state)
    for (int i = 0; i < edge; ++i) {
      stitcher->setSourceIncrement(tile.rowBytes, i);
      stitcher->setDestination(tile.row.data(), 3, edge);
      stitcher->blit(tile.pixels.data(), 0, edge);
      benchmark::ClobberMemory();
    }
}

void split(benchmark::State& state) {
  Tile tile(state);
  std::unique_ptr<Orvi::RowSplitter> const splitter(
      newRowSplitter(tile.bits, static_cast<Orvi::RowSplitter::Progression>(tile.order),
                     tile.transparent, &tile.key));
  splitter->setSourceRow(tile.row.data(), edge);
  // Orders above 1 keep the second argument of copy at 0 and move by setDestinationIncrement
  // alone; the others also step it by 256 a line.
  bool const columns = tile.order > 1;
  for (auto _ : state)
    for (int i = 0; i < edge; ++i) {
      splitter->setDestinationIncrement(edge, i);
      splitter->copy(tile.pixels.data(), columns ? 0 : i * edge, 0, edge);
      benchmark::ClobberMemory();
    }
}

void everyWay(benchmark::internal::Benchmark* benchmark) {
  benchmark->ArgsProduct({{0, 1, 2, 3, 4, 5}, {0, 1, 2, 3}, {0, 1}});
}

BENCHMARK(stitch)->Apply(everyWay);
BENCHMARK(split)->Apply(everyWay);

void blend(benchmark::State& state) {
  std::unique_ptr<Orvi::PixelCopier> const blender(newPixelBlender(128, false, nullptr));
  std::vector<unsigned char> source(edge * edge * 4, 99), pixels(source.size(), 7);
  for (auto _ : state) {
    blender->copy(pixels.data(), 0, source.data(), 0, edge * edge);
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * edge * edge);
}
BENCHMARK(blend);

}  // namespace
