#include "formats/common/libraries/JpegCoder.h"

#include <jerror.h>

namespace CodecSupport {

namespace {

constexpr JOCTET endOfImage[] = {0xFF, JPEG_EOI};
/// Encoders make about ten. Each can cost a walk over the whole picture for ten bytes.
constexpr int mostScans = 500;
/// For each further one libjpeg walks through all that it has saved.
constexpr int mostComments = 1000;

}  // namespace

void limitJpegInput(j_common_ptr info, int) {
  auto* const decompressor = reinterpret_cast<j_decompress_ptr>(info);
  auto& messages = static_cast<JpegMessages&>(*info->err);
  if (messages.msg_code == JTRC_SOS && decompressor->input_scan_number >= mostScans)
    guardOf(info).leave();
  if (messages.msg_code == JTRC_MISC_MARKER && decompressor->unread_marker == JPEG_COM &&
      ++messages.numComments == mostComments)
    jpeg_save_markers(decompressor, JPEG_COM, 0);
}

boolean takeJpegInput(j_decompress_ptr info, JOCTET const* buffer, int got,
                      bool isStart) {
  if (got < 1) {
    if (isStart) ERREXIT(info, JERR_INPUT_EMPTY);
    WARNMS(info, JWRN_JPEG_EOF);
    buffer = endOfImage;
    got = sizeof endOfImage;
  }
  info->src->next_input_byte = buffer;
  info->src->bytes_in_buffer = static_cast<std::size_t>(got);
  return TRUE;
}

void skipJpegInput(j_decompress_ptr info, long count) {
  if (count < 1) return;
  jpeg_source_mgr& source = *info->src;
  auto left = static_cast<std::size_t>(count);
  while (left > source.bytes_in_buffer) {
    left -= source.bytes_in_buffer;
    source.fill_input_buffer(info);
    // The data have ended: that marker is to be seen, not skipped.
    if (source.next_input_byte == endOfImage) return;
  }
  source.next_input_byte += left;
  source.bytes_in_buffer -= left;
}

}  // namespace CodecSupport
