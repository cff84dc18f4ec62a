#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "formats/common/fax/CCITTDecoder.h"
#include "formats/common/fax/DecodeBlockStream.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"

/// Decodes strips and tiles of facsimile data, those of compression 32771 too: that is
/// why libtiff isn't asked.
class TiffFaxDecoder {
 public:
  enum class Result {
    Complete,
    Ended,    ///< the data ended before these rows did
    Damaged,  ///< a code without meaning, in one of these rows
  };

  /// `width` is that of a strip or tile.
  TiffFaxDecoder(TiffHandle& handle, TiffLayout const& layout, std::int64_t width);

  /// Begins with a strip or tile. False when the file has no byte of it. Call it under
  /// the handle's lock.
  bool start(std::uint32_t block);
  /// The next rows. What has no data stays as it is.
  Result decode(std::span<std::uint8_t> rows);

 private:
  TiffHandle& handle_;
  std::unique_ptr<CCITTDecoder> decoder_;
  std::uint64_t fileSize_;
  std::vector<std::uint8_t> coded_;  // a part of the file
  std::uint64_t codedStart_ = 0;
  std::unique_ptr<DecodeBlockStream> stream_;
};
