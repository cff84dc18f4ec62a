/*
 * Times Group 4 coding and decoding of a bitonal drawing that is computed, not loaded, so that
 * each run sees the same lines. Both benchmarks draw and set up their coder before the loop and
 * count rows as items. The decoder's input comes from one call of the encoder, so the two must
 * agree on the bit order and the width.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdint>
#include <memory>
#include <vector>

#include "formats/common/fax/CCITTDecoder.h"
#include "formats/common/fax/CCITTEncoder.h"
#include "formats/common/fax/DecodeBlockStream.h"

namespace {

constexpr int width = 9920, height = 2000, rowBytes = width / 8;

/// Part of a large drawing as a scanner gives it: slanted and curved lines with rough
/// edges.
std::vector<std::uint8_t> drawing() {
  std::vector<std::uint8_t> rows(static_cast<std::size_t>(rowBytes) * height);
  for (int line = 0; line < 60; ++line)
    for (int y = 0; y < height; ++y) {
      double const bend = std::sin(y / 300.0 + line) * 40 * (line % 4);
      // The remainder keeps x at 9903 or less. A line is at most 8 pixels wide, so its last pixel,
      // 9910, still lies in the row of 9920.
      int const x =
          static_cast<int>(100 + line * 160 + y * (line % 7) * 0.1 + bend) % (width - 16);
      // The width goes through 6, 7 and 8 from row to row, which makes the edges rough. The
      // highest bit is the leftmost pixel, as MostSignificantFirst needs: x = 100 sets 0x80 >> 4 =
      // 0x08 in byte 12.
      for (int i = 0; i < 6 + (y * 7 + line) % 3; ++i)
        rows[static_cast<std::size_t>(y * rowBytes + (x + i) / 8)] |= 0x80 >> (x + i) % 8;
    }
  return rows;
}

std::unique_ptr<CCITTEncoder> newEncoder() {
  std::unique_ptr<CCITTEncoder> encoder(CCITTEncoder::construct());
  encoder->setupEncoder(CCITT::Group4, CCITT::MostSignificantFirst, CCITT::NoFlags,
                        width);
  return encoder;
}

void encodeGroup4(benchmark::State& state) {
  auto rows = drawing();
  // The coded data gets as much room as the raw rows, 1240 * 2000 = 2480000 bytes, and the encoder
  // is told this limit.
  std::vector<std::uint8_t> coded(rows.size());
  auto const encoder = newEncoder();
  int bytes = 0;
  for (auto _ : state)
    encoder->encodeBlock(rows.data(), static_cast<int>(rows.size()), coded.data(),
                         static_cast<int>(coded.size()), bytes);
  state.SetItemsProcessed(state.iterations() * height);
}
BENCHMARK(encodeGroup4)->Unit(benchmark::kMillisecond);

void decodeGroup4(benchmark::State& state) {
  auto rows = drawing();
  std::vector<std::uint8_t> coded(rows.size());
  auto const encoder = newEncoder();
  int bytes = 0;
  // Sets bytes to the coded length, which the decoder needs. From here on rows only takes the
  // decoder's output, so overwriting the drawing does no harm.
  encoder->encodeBlock(rows.data(), static_cast<int>(rows.size()), coded.data(),
                       static_cast<int>(coded.size()), bytes);
  std::unique_ptr<CCITTDecoder> const decoder(CCITTDecoder::construct());
  decoder->setupDecoder(CCITT::Group4, CCITT::MostSignificantFirst, 0, width);
  for (auto _ : state)
    decoder->decodeBlock(coded.data(), bytes, rows.data(), static_cast<int>(rows.size()));
  state.SetItemsProcessed(state.iterations() * height);
}
BENCHMARK(decodeGroup4)->Unit(benchmark::kMillisecond);

}  // namespace
