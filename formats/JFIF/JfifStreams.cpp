/*
 * Connects libjpeg's source and destination managers to data streams, with a buffer of 64 KiB
 * each. The two `jpeg_streamio` functions install the hooks, which libjpeg then calls whenever it
 * needs input or has filled the buffer. Stream calls run inside `shield`, since they are C++ code
 * called from within libjpeg's C code.
 */
#include "formats/JFIF/JfifStreams.h"

#include <jerror.h>

#include <algorithm>
#include <new>
#include <utility>

using CodecSupport::guardOf;

namespace {

constexpr int bufferBytes = 64 * 1024;

// Deriving from libjpeg's struct lets the hooks cast `info->src` back to reach the stream and the
// buffer.
struct Source : jpeg_source_mgr {
  Orvi::DataStreamInterface* stream;
  bool isStart;
  JOCTET buffer[bufferBytes];
};

struct Destination : jpeg_destination_mgr {
  Orvi::DataStreamInterface* stream;
  JOCTET buffer[bufferBytes];
};

/// It goes with the compressor or decompressor.
template <typename Manager, typename Info>
Manager* newManager(Info* info) {
  // libjpeg's pool frees this memory without running a destructor, so the managers must not hold
  // members that need one.
  return new (info->mem->alloc_large(reinterpret_cast<j_common_ptr>(info),
                                     JPOOL_PERMANENT, sizeof(Manager))) Manager;
}

void init_source(j_decompress_ptr info) {
  static_cast<Source*>(info->src)->isStart = true;
}

boolean fill_input_buffer(j_decompress_ptr info) {
  auto& source = *static_cast<Source*>(info->src);
  int got = 0;
  // The count decides how much has arrived; it stays 0 if the stream doesn't set it.
  guardOf(info).shield([&] { source.stream->read(bufferBytes, source.buffer, got); });
  // The count is held to the buffer's size, whatever the stream reports. The start flag is true
  // only for the first block after `init_source`.
  return CodecSupport::takeJpegInput(info, source.buffer, std::min(got, bufferBytes),
                                     std::exchange(source.isStart, false));
}

void term_source(j_decompress_ptr) {}

void init_destination(j_compress_ptr info) {
  info->dest->next_output_byte = static_cast<Destination*>(info->dest)->buffer;
  info->dest->free_in_buffer = bufferBytes;
}

void writeBuffer(j_compress_ptr info, int count) {
  auto& destination = *static_cast<Destination*>(info->dest);
  if (!guardOf(info).shield(
          [&] { return destination.stream->write(count, destination.buffer); }))
    ERREXIT(info, JERR_FILE_WRITE);
}

boolean empty_output_buffer(j_compress_ptr info) {
  // At this call libjpeg's own pointer and free count may be out of date, so the whole buffer is
  // written regardless of them.
  writeBuffer(info, bufferBytes);
  init_destination(info);
  return TRUE;
}

void term_destination(j_compress_ptr info) {
  // With 65000 bytes still free, the last 536 are written. A buffer that is still empty causes no
  // write.
  int const count = bufferBytes - static_cast<int>(info->dest->free_in_buffer);
  if (count > 0) writeBuffer(info, count);
}

}  // namespace

// libjpeg requires that its error hook doesn't return to it.
void jfif_read_error_exit(j_common_ptr info) { guardOf(info).leave(); }

void jfif_write_error_exit(j_common_ptr info) { guardOf(info).leave(); }

void jpeg_streamio_src(j_decompress_ptr info, Orvi::DataStreamInterface* stream) {
  // A second call for the same decompressor reuses the manager and its buffer. The assignment
  // below replaces only the libjpeg part, so the stream is set separately.
  if (!info->src) info->src = newManager<Source>(info);
  *info->src = {.next_input_byte = nullptr,
                .bytes_in_buffer = 0,
                .init_source = init_source,
                .fill_input_buffer = fill_input_buffer,
                .skip_input_data = CodecSupport::skipJpegInput,
                .resync_to_restart = jpeg_resync_to_restart,
                .term_source = term_source};
  static_cast<Source*>(info->src)->stream = stream;
}

void jpeg_streamio_dest(j_compress_ptr info, Orvi::DataStreamInterface* stream) {
  if (!info->dest) info->dest = newManager<Destination>(info);
  info->dest->init_destination = init_destination;
  info->dest->empty_output_buffer = empty_output_buffer;
  info->dest->term_destination = term_destination;
  static_cast<Destination*>(info->dest)->stream = stream;
}
