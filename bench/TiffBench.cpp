/*
 * Times the reading of uncompressed TIFF rows through the codec. write puts a minimal file into
 * the temporary directory, and readRows opens it once and goes through its rows in each iteration.
 * The file's stream closes when write returns, so the codec finds it complete. Every case uses the
 * same file name, so two of these programs must not run at once.
 */
#include <benchmark/benchmark.h>

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/RowIteratorInterface.h"
#include "formats/TIFF/TiffFormatCodec.h"

namespace {

constexpr std::uint32_t width = 6000, height = 2000;

/// A file of one uncompressed strip.
std::filesystem::path write(std::uint32_t photometric, std::uint32_t samples,
                            std::uint32_t bits) {
  // For 3 samples of 8 bits this is 6000 * 3 * 8 / 8 * 2000 = 36000000 bytes.
  std::uint32_t const bytes = width * samples * bits / 8 * height;
  // Pairs of tag and value, in rising order as TIFF requires. The strip (273) starts at 8, right
  // behind the header.
  std::uint32_t const tags[][2]{{256, width},   {257, height},      {258, bits},
                                {259, 1},       {262, photometric}, {273, 8},
                                {277, samples}, {278, height},      {279, bytes}};
  auto const path = std::filesystem::temp_directory_path() / "bench.tif";
  std::ofstream file(path, std::ios::binary);
  // Writes the low bytes of value as they lie in memory, so the machine must be little-endian to
  // match the header.
  auto const put = [&](std::uint32_t value, int count) {
    file.write(reinterpret_cast<char const*>(&value), count);
  };
  // Gives the bytes 49 49 2A 00, the mark of a little-endian TIFF. The next four say where the
  // directory starts: behind the pixels.
  put(0x2A4949, 4);
  put(8 + bytes, 4);
  file.write(std::vector<char>(bytes, 0x5A).data(), bytes);
  put(std::size(tags), 2);
  for (auto const& [tag, value] : tags) {
    // An entry takes 12 bytes: tag, type 4 (a 32-bit number), a count of 1 and the value itself.
    put(tag, 2);
    put(4, 2);
    put(1, 4);
    put(value, 4);
  }
  put(0, 4);
  return path;
}

void readRows(benchmark::State& state) {
  auto const path = write(static_cast<std::uint32_t>(state.range(0)),
                          static_cast<std::uint32_t>(state.range(1)),
                          static_cast<std::uint32_t>(state.range(2)));
  TiffFormatCodec const codec(2);
  auto const name = Orvi::FileSpecifier::forPath(path.string());
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec.openImage(&name));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(0));
  std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
  Orvi::DataBuffer row(rows->rowBytes());
  for (auto _ : state) {
    // Starts over at the first row, so one iterator serves all iterations.
    rows->beginReadingRows();
    for (std::uint32_t i = 0; i < height; ++i) {
      rows->getRow(&row);
      rows->incrementRowPointer();
    }
  }
  state.SetItemsProcessed(state.iterations() * width * height);
  std::filesystem::remove(path);
}
BENCHMARK(readRows)
    ->ArgNames({"photometric", "samples", "bits"})
    ->Args({1, 1, 8})
    ->Args({0, 1, 8})
    ->Args({1, 1, 4})
    ->Args({2, 3, 8})
    ->Args({5, 4, 8})
    ->Args({2, 3, 16})
    ->Unit(benchmark::kMillisecond);

}  // namespace
