#include "formats/PNG/PngCoder.h"

#include <cstdint>
#include <cstring>

#include "formats/common/CodecSupport.h"

using CodecSupport::JumpGuard;

namespace {

/// libpng decodes nothing of a piece of image data in which the file ends.
constexpr std::size_t readPieceBytes = 1024;
constexpr std::size_t writtenChunkBytes = 64 * 1024;
constexpr png_uint_32 harmlessChunkBytes = 1024 * 1024;
/// How many bytes deflate can pack into one.
constexpr int bestPacking = 1032;

JumpGuard& guardOf(png_structp png) {
  return *static_cast<JumpGuard*>(png_get_error_ptr(png));
}

Orvi::DataStreamInterface& streamOf(png_structp png) {
  return *static_cast<Orvi::DataStreamInterface*>(png_get_io_ptr(png));
}

void png_handle_error_fmt(png_structp png, char const* message) {
  guardOf(png).leave(message);
}

void png_handle_error(png_structp png, char const*) { guardOf(png).leave(); }

void png_handle_warning(png_structp, char const*) {}

/// libpng takes and clears all the memory that a chunk claims before it reads it. Image
/// data come in pieces, and are read as far as they go.
bool isOverlong(png_structp png, png_const_bytep chunkHeader) {
  png_uint_32 const length = png_get_uint_32(chunkHeader);
  return length > harmlessChunkBytes && std::memcmp(chunkHeader + 4, "IDAT", 4) != 0 &&
         CodecSupport::isShorterThan(streamOf(png), length);
}

void stream_read_data(png_structp png, png_bytep data, std::size_t length) {
  bool const isChunkHeader = (png_get_io_state(png) & PNG_IO_CHUNK_HDR) != 0;
  bool const isThere = guardOf(png).shield([&] {
    return CodecSupport::readExactly(streamOf(png), {data, length}) &&
           !(isChunkHeader && isOverlong(png, data));
  });
  if (!isThere) png_error(png, "Unexpected end of file");
}

void stream_write_data(png_structp png, png_bytep data, std::size_t length) {
  // No chunk is longer than an int counts.
  bool const isWritten = guardOf(png).shield(
      [&] { return streamOf(png).write(static_cast<int>(length), data); });
  if (!isWritten) guardOf(png).leave();
}

void stream_flush_data(png_structp) {}

}  // namespace

void PngCoder::adopt(png_structp png) {
  png_ = png;
  info_ = png_create_info_struct(png);
  if (!info_) leave("Out of memory");
  png_set_user_limits(png, PNG_UINT_31_MAX, PNG_UINT_31_MAX);
}

PngDecoder::~PngDecoder() { png_destroy_read_struct(&png_, &info_, nullptr); }

bool PngDecoder::readHeader() {
  return attempt([this] {
    adopt(png_create_read_struct(PNG_LIBPNG_VER_STRING, static_cast<JumpGuard*>(this),
                                 png_handle_error_fmt, png_handle_warning));
    png_set_compression_buffer_size(png_, readPieceBytes);
    png_set_read_fn(png_, static_cast<Orvi::DataStreamInterface*>(&stream_),
                    stream_read_data);
    png_read_info(png_, info_);
    // Each chunk has a checksum already. But libpng knows the profiles of sRGB by theirs.
    png_set_option(png_, PNG_IGNORE_ADLER32, PNG_OPTION_ON);
  });
}

void PngDecoder::requireDataFor(int rows) {
  // In this order, since the product of all three can exceed 64 bits.
  std::int64_t const pixels = std::int64_t{rows} * png_get_image_width(png_, info_);
  int const bits = png_get_channels(png_, info_) * png_get_bit_depth(png_, info_);
  if (CodecSupport::isShorterThan(stream_, pixels / (8 * bestPacking) * bits))
    CodecSupport::failCorrupt("Corrupt image file: Not enough image data");
}

PngEncoder::~PngEncoder() { png_destroy_write_struct(&png_, &info_); }

void PngEncoder::start(Orvi::DataStreamInterface& stream) {
  run([&] {
    adopt(png_create_write_struct(PNG_LIBPNG_VER_STRING, static_cast<JumpGuard*>(this),
                                  png_handle_error, png_handle_warning));
    png_set_compression_buffer_size(png_, writtenChunkBytes);
    png_set_write_fn(png_, &stream, stream_write_data, stream_flush_data);
  });
}
