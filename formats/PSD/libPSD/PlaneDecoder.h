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

  /// All planes together have `rows` rows of `rowBytes`.
  PlaneDecoder(CompressionMethod method, SectionReader const& coded,
               std::uint64_t rowBytes, std::uint64_t rows);
  explicit PlaneDecoder(std::span<std::uint8_t const> zipped);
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
  std::uint64_t position() const { return bytesRead_ - input_.size(); }
  std::size_t copy(Bytes samples);
  void readRowTable(std::uint64_t rows);
  void beginRow();
  void endRow();
  bool beginRun();
  std::size_t unpackRun(Bytes samples);
  std::size_t unpackWholeRuns(Bytes samples, std::size_t wanted);
  std::size_t unpack(Bytes samples);
  std::size_t inflate(Bytes samples);

  CompressionMethod const method_;
  std::optional<SectionReader> file_;
  std::vector<std::uint8_t> buffer_;
  std::span<std::uint8_t const> input_;
  std::uint64_t bytesRead_ = 0;

  std::uint64_t const rowBytes_ = 0;
  std::vector<std::uint16_t> rowTable_;  // bytes that code a row; the next one's are last
  std::uint64_t rowEnd_ = 0;             // the position behind them
  std::uint64_t rowLeft_ = UINT64_MAX;   // without a table all rows are one
  std::size_t runLeft_ = 0;
  std::optional<std::uint8_t> repeated_;  // none in a run of literal bytes
  z_stream zip_{};
  int zipState_ = Z_STREAM_ERROR;
};

/// Adds up the differences within rows of `rowBytes`, the last of which may be shorter.
/// 16-bit samples are big-endian.
void undoPrediction(std::span<std::uint8_t> plane, std::size_t rowBytes, bool sixteenBit);

}  // namespace tenv::libPSD
