#pragma once

#include <cstdio>
// After <cstdio>, which it needs.
#include <jpeglib.h>

#include <type_traits>

#include "formats/common/libraries/JumpGuard.h"

namespace CodecSupport {

/// The guard of the JpegCoder that a callback was given the compressor or decompressor
/// of. An error exit ends in its `leave`; streams are called through its `shield`.
template <typename Info>
JumpGuard& guardOf(Info* info) {
  return *static_cast<JumpGuard*>(info->client_data);
}

struct JpegMessages : jpeg_error_mgr {
  int numComments = 0;
};

/// The `emit_message` of a decompressor, whose errors are JpegMessages. It keeps small
/// files from taking minutes.
void limitJpegInput(j_common_ptr info, int level);

/// Owns a compressor or decompressor of libjpeg, whose errors become exceptions:
///
///     JpegDecompressor jpeg(myErrorExit);
///     jpeg.run([&] { jpeg_read_header(jpeg.get(), TRUE); });  // "Corrupt image file"
template <typename Info>
class JpegCoder : public JumpGuard {
 public:
  explicit JpegCoder(void (*errorExit)(j_common_ptr)) {
    info_.err = jpeg_std_error(&errors_);
    errors_.error_exit = errorExit;
    errors_.output_message = [](j_common_ptr) {};  // else warnings go to standard error
    if constexpr (std::is_same_v<Info, jpeg_decompress_struct>)
      errors_.emit_message = limitJpegInput;
    info_.client_data = static_cast<JumpGuard*>(this);
    run([this] {
      if constexpr (std::is_same_v<Info, jpeg_compress_struct>)
        jpeg_create_compress(&info_);
      else
        jpeg_create_decompress(&info_);
    });
  }
  ~JpegCoder() { jpeg_destroy(reinterpret_cast<j_common_ptr>(&info_)); }

  Info* get() { return &info_; }
  Info* operator->() { return &info_; }

 private:
  JpegMessages errors_{};
  Info info_{};
};

using JpegCompressor = JpegCoder<jpeg_compress_struct>;
using JpegDecompressor = JpegCoder<jpeg_decompress_struct>;

/// Ends a source's `fill_input_buffer` that read `got` bytes into `buffer`. None at the
/// start of the data are an error; later they are a warning, and the picture ends there.
boolean takeJpegInput(j_decompress_ptr info, JOCTET const* buffer, int got, bool isStart);
/// A `skip_input_data` for any source: it refills the buffer until it is there.
void skipJpegInput(j_decompress_ptr info, long count);

}  // namespace CodecSupport
