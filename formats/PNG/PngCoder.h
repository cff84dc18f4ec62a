#pragma once

#include <png.h>

#include "core/codec/DataStreamInterface.h"
#include "formats/common/io/StreamReader.h"
#include "formats/common/libraries/JumpGuard.h"

/// The structures of libpng for one pass over a stream. Calls that can fail go through
/// `run` or `attempt`.
class PngCoder : public CodecSupport::JumpGuard {
 public:
  png_structp png() const { return png_; }
  png_infop info() const { return info_; }

 protected:
  /// Takes a new read or write structure.
  void adopt(png_structp png);

  png_structp png_ = nullptr;
  png_infop info_ = nullptr;
};

class PngDecoder : public PngCoder {
 public:
  /// The stream stands at the signature, or is rewound before the header is read.
  explicit PngDecoder(CodecSupport::SharedStream const& stream) : stream_(stream) {}
  ~PngDecoder();

  bool rewind() { return stream_.reset(); }
  /// The chunks before the image data. False when they are damaged.
  bool readHeader();
  /// Throws when the stream is too short for so many rows, however well they are packed.
  void requireDataFor(int rows);

 private:
  CodecSupport::StreamReader stream_;
};

class PngEncoder : public PngCoder {
 public:
  ~PngEncoder();

  /// The stream must outlive the encoder.
  void start(Orvi::DataStreamInterface& stream);
};
