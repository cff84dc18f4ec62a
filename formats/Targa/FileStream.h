#pragma once

#include <cstdint>
#include <span>

#include "formats/common/io/ByteReader.h"

/// The packets of run-length encoded pixels. Throws an ImageConstructionException for a
/// byte that the file lacks.
class FileStream {
 public:
  FileStream(Orvi::SeekableDataStreamInterface& stream, std::int64_t offset,
             int pixelBytes);

  /// Fills `pixels` with the next ones, as they are stored. A packet may go on in the
  /// next call.
  void readPixels(std::span<std::uint8_t> pixels);

 private:
  template <std::size_t pixelBytes>
  void unpack(std::span<std::uint8_t> pixels);

  CodecSupport::ByteReader bytes_;
  int const pixelBytes_;
  std::size_t pending_ = 0;  // pixels of the packet that weren't taken yet
  bool isRun_ = false;
  std::uint8_t runPixel_[4] = {};
};
