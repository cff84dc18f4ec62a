#pragma once

#include <zlib.h>

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "formats/PSD/libPSD/PSDLayerMeta.h"
#include "formats/PSD/libPSD/SectionReader.h"

namespace tenv::libPSD {

/// Decodes planes that follow each other, through a small buffer. Differences of a
/// prediction stay what they are.
class PlaneDecoder {
 public:
  using Bytes = std::span<std::uint8_t>;

  /// Run lengths come without their table of rows.
  PlaneDecoder(CompressionMethod method, SectionReader const& coded);
  PlaneDecoder(CompressionMethod method, std::span<std::uint8_t const> coded);
  PlaneDecoder(PlaneDecoder const&) = delete;
  PlaneDecoder& operator=(PlaneDecoder const&) = delete;
  ~PlaneDecoder();

  /// Answers how many bytes it filled: fewer when the data ends or is damaged. The
  /// others may have changed then.
  std::size_t decode(Bytes samples);
  /// Passes the rest of a plane, and what its last run has too much.
  bool endPlane(std::uint64_t bytesLeft);

 private:
  bool hasInput();
  std::size_t copy(Bytes samples);
  bool beginRun();
  std::size_t unpackWholeRuns(Bytes samples);
  std::size_t unpack(Bytes samples);
  std::size_t inflate(Bytes samples);

  CompressionMethod method_;
  std::optional<SectionReader> file_;
  std::vector<std::uint8_t> buffer_;
  std::span<std::uint8_t const> input_;

  std::size_t runLeft_ = 0;
  std::optional<std::uint8_t> repeated_;  // none in a run of literal bytes
  z_stream zip_{};
  int zipState_ = Z_STREAM_ERROR;
};

/// Adds up the differences within rows of `rowBytes`, the last of which may be shorter.
/// 16-bit samples are big-endian.
void undoPrediction(std::span<std::uint8_t> plane, std::size_t rowBytes, bool sixteenBit);

}  // namespace tenv::libPSD
