/*
 * Times a TiledImage being filled and read back, whole or in part, for several pixel sizes,
 * orientations and tile memory limits. BlankSource supplies the rows and pull drains whatever an
 * image returns, so neither files nor filters add to the time. The limit belongs to the shared
 * session and outlasts a benchmark, so each sets its own before it makes an image.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "core/image/TiledImage.h"
#include "core/model/DataModel.h"
#include "core/pipeline/BlankSource.h"
#include "core/session/ORVISession.h"

using namespace Orvi;

namespace {

DataModel modelOf(benchmark::State const& state) {
  auto const bits = static_cast<DataModel::BitsPerPixel>(state.range(0));
  return {DataModel::DataUnsigned, bits, DataModel::bitsPerPixel(bits)};
}

std::unique_ptr<RowProviderInterface> rowsOf(Size size, DataModel const& model) {
  ImagePixel pixel(model.pixelType());
  pixel.value[0] = 0x5A;
  return std::make_unique<BlankSource>(size, pixel, model);
}

// Reuses one buffer and drops the rows; only producing them is measured.
void pull(RowProviderInterface& rows) {
  DataBuffer row(rows.bytesPerRow());
  while (rows.rowsRemaining() > 0) rows.getNextRow(row);
}

Size const imageSize(8000, 6000);

void countBytes(benchmark::State& state, Size size, DataModel const& model) {
  // The product starts with the 64-bit iteration count, so large pictures can't overflow an int.
  state.SetBytesProcessed(state.iterations() * size.height *
                          DataModel::bytesPerRow(size.width, model.bitsPerPixel()));
}

void readImage(benchmark::State& state) {
  ORVISession::Session()->setTileMemoryLimit(static_cast<int>(state.range(2)));
  DataModel const model = modelOf(state);
  // Filled before the loop, so only reading is timed. The reader is a temporary that lives until
  // pull has returned.
  TiledImage image;
  image.construct(rowsOf(imageSize, model).release(), 0, DataModel::TileAutomatic);
  for (auto _ : state)
    pull(*std::unique_ptr<RowProviderInterface>(
        image.read(imageSize, {0, 0}, static_cast<int>(state.range(1)))));
  countBytes(state, imageSize, model);
}

void pasteImage(benchmark::State& state) {
  ORVISession::Session()->setTileMemoryLimit(static_cast<int>(state.range(2)));
  DataModel const model = modelOf(state);
  for (auto _ : state) {
    // Made anew in each iteration, so creating and releasing the tiles counts as well as filling
    // them.
    TiledImage image;
    image.construct(rowsOf(imageSize, model).release(), static_cast<int>(state.range(1)),
                    DataModel::TileAutomatic);
  }
  countBytes(state, imageSize, model);
}

/// A view of 800 x 600 somewhere in the image.
void readRegion(benchmark::State& state) {
  ORVISession::Session()->setTileMemoryLimit(1 << 20);
  DataModel const model = modelOf(state);
  TiledImage image;
  image.construct(rowsOf(imageSize, model).release(), 0, DataModel::TileAutomatic);
  // The view ends at 4010 and 1834, inside the image even if an orientation swaps its sides.
  Size const view(800, 600);
  for (auto _ : state)
    pull(*std::unique_ptr<RowProviderInterface>(
        image.read(view, {3210, 1234}, static_cast<int>(state.range(1)))));
  countBytes(state, view, model);
}

}  // namespace

#define PIXELS \
  { DataModel::Bits1, DataModel::Bits8, DataModel::Bits32, DataModel::Bits128 }
// 4 MB is less than even the 6 MB of the image at 1 bit a pixel; 1 GB holds the 768 MB at 128
// bits.
#define KILOBYTES \
  { 4096, 1 << 20 }

BENCHMARK(readImage)
    ->ArgNames({"bits", "orientation", "kB"})
    ->ArgsProduct({PIXELS, {0, 3, 6}, KILOBYTES})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(pasteImage)
    ->ArgNames({"bits", "orientation", "kB"})
    ->ArgsProduct({PIXELS, {0, 3, 6}, KILOBYTES})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(readRegion)
    ->ArgNames({"bits", "orientation"})
    ->ArgsProduct({PIXELS, {0, 3, 6}})
    ->Unit(benchmark::kMicrosecond);
