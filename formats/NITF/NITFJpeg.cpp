/*
 * Feeds libjpeg from a byte offset of a data set's file and supplies the tables that a stream
 * leaves out. nitf_jpeg_stdio_src hangs a Source on the decompressor; libjpeg then calls back for
 * bytes, which come in pieces of up to 4096 from the data set's stream. nitf_jpeg_set_tables
 * belongs between jpeg_read_header and jpeg_start_decompress, as it fills only the table slots
 * that are still null. Failures, whether of libjpeg or of a read, leave through the guard that
 * CodecSupport keeps for the decompressor, not through a return value.
 */
#include "formats/NITF/NITFJpeg.h"

#include <algorithm>
#include <new>
#include <span>
#include <string_view>

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFDataSet.h"

namespace {

/// Of the compression rates 00.1 to 00.5, row by row.
// clang-format off
constexpr std::uint8_t quantizationTables[5][DCTSIZE2] = {
    {  8,  72,  72,  72,  78,  89, 106, 129,
      72,  72,  72,  74,  81,  93, 111, 135,
      72,  72,  76,  84,  94, 108, 128, 155,
      72,  74,  84,  99, 116, 136, 160, 193,
      78,  81,  94, 116, 145, 177, 213, 255,
      89,  93, 108, 136, 177, 228, 255, 255,
     106, 111, 128, 160, 213, 255, 255, 255,
     129, 135, 155, 193, 255, 255, 255, 255},
    {  8,  36,  36,  36,  39,  45,  53,  65,
      36,  36,  36,  37,  41,  47,  56,  68,
      36,  36,  38,  42,  47,  54,  64,  78,
      36,  37,  42,  50,  59,  69,  81,  98,
      39,  41,  47,  59,  73,  89, 108, 130,
      45,  47,  54,  69,  89, 115, 144, 178,
      53,  56,  64,  81, 108, 144, 190, 243,
      65,  68,  78,  98, 130, 178, 243, 255},
    {  8,  10,  10,  10,  11,  13,  15,  18,
      10,  10,  10,  10,  11,  13,  16,  19,
      10,  10,  11,  12,  13,  15,  18,  22,
      10,  10,  12,  14,  16,  19,  23,  27,
      11,  11,  13,  16,  21,  25,  30,  36,
      13,  13,  15,  19,  25,  32,  40,  50,
      15,  16,  18,  23,  30,  40,  53,  68,
      18,  19,  22,  27,  36,  50,  68,  91},
    {  8,   7,   7,   7,   8,   9,  11,  13,
       7,   7,   7,   7,   8,   9,  11,  14,
       7,   7,   8,   8,   9,  11,  13,  16,
       7,   7,   8,  10,  12,  14,  16,  20,
       8,   8,   9,  12,  15,  18,  22,  26,
       9,   9,  11,  14,  18,  23,  29,  36,
      11,  11,  13,  16,  22,  29,  38,  49,
      13,  14,  16,  20,  26,  36,  49,  65},
    {  4,   4,   4,   4,   4,   5,   6,   7,
       4,   4,   4,   4,   5,   5,   6,   8,
       4,   4,   4,   5,   5,   6,   7,   9,
       4,   4,   5,   6,   6,   8,   9,  11,
       4,   5,   5,   6,   8,  10,  12,  14,
       5,   5,   6,   8,  10,  13,  16,  20,
       6,   6,   7,   9,  12,  16,  21,  27,
       7,   8,   9,  11,  14,  20,  27,  36},
};
// clang-format on

// The luminance tables of ITU-T T.81, Annex K: how many codes have each length from 1 to
// 16, and what they stand for.
constexpr std::uint8_t dcCounts[] = {0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0};
constexpr std::uint8_t dcValues[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
// The counts add up to 162, the number of entries in acValues; a change to one list needs a
// matching change to the other.
constexpr std::uint8_t acCounts[] = {0, 2, 1, 3, 3, 2, 4, 3, 5, 5, 4, 4, 0, 0, 1, 125};
constexpr std::uint8_t acValues[] = {
    0x01, 0x02, 0x03, 0x00, 0x04, 0x11, 0x05, 0x12, 0x21, 0x31, 0x41, 0x06, 0x13, 0x51,
    0x61, 0x07, 0x22, 0x71, 0x14, 0x32, 0x81, 0x91, 0xA1, 0x08, 0x23, 0x42, 0xB1, 0xC1,
    0x15, 0x52, 0xD1, 0xF0, 0x24, 0x33, 0x62, 0x72, 0x82, 0x09, 0x0A, 0x16, 0x17, 0x18,
    0x19, 0x1A, 0x25, 0x26, 0x27, 0x28, 0x29, 0x2A, 0x34, 0x35, 0x36, 0x37, 0x38, 0x39,
    0x3A, 0x43, 0x44, 0x45, 0x46, 0x47, 0x48, 0x49, 0x4A, 0x53, 0x54, 0x55, 0x56, 0x57,
    0x58, 0x59, 0x5A, 0x63, 0x64, 0x65, 0x66, 0x67, 0x68, 0x69, 0x6A, 0x73, 0x74, 0x75,
    0x76, 0x77, 0x78, 0x79, 0x7A, 0x83, 0x84, 0x85, 0x86, 0x87, 0x88, 0x89, 0x8A, 0x92,
    0x93, 0x94, 0x95, 0x96, 0x97, 0x98, 0x99, 0x9A, 0xA2, 0xA3, 0xA4, 0xA5, 0xA6, 0xA7,
    0xA8, 0xA9, 0xAA, 0xB2, 0xB3, 0xB4, 0xB5, 0xB6, 0xB7, 0xB8, 0xB9, 0xBA, 0xC2, 0xC3,
    0xC4, 0xC5, 0xC6, 0xC7, 0xC8, 0xC9, 0xCA, 0xD2, 0xD3, 0xD4, 0xD5, 0xD6, 0xD7, 0xD8,
    0xD9, 0xDA, 0xE1, 0xE2, 0xE3, 0xE4, 0xE5, 0xE6, 0xE7, 0xE8, 0xE9, 0xEA, 0xF1, 0xF2,
    0xF3, 0xF4, 0xF5, 0xF6, 0xF7, 0xF8, 0xF9, 0xFA};

/// Lives in libjpeg's pool, which knows no destructors.
struct Source : jpeg_source_mgr {
  NITFDataSet const* dataSet;
  std::int64_t start;
  std::int64_t position;
  // The size of the file, not the end of the block: libjpeg stops by itself at the end marker.
  std::int64_t end;
  JOCTET buffer[4096];
};

// Holds only for a src that nitf_jpeg_stdio_src has made; any other would be cast to the wrong
// type.
Source& sourceOf(j_decompress_ptr info) { return *static_cast<Source*>(info->src); }

// libjpeg calls this as it starts on a header, so a second jpeg_read_header after an abort begins
// at `start` again.
void nitf_init_source(j_decompress_ptr info) {
  Source& source = sourceOf(info);
  source.position = source.start;
  source.end = source.dataSet->getStream()->size();
}

boolean nitf_fill_input_buffer(j_decompress_ptr info) {
  Source& source = sourceOf(info);
  bool const isStart = source.position == source.start;
  // With 10000 bytes left the refills are 4096, 4096, 1808 and then 0, as the clamp turns a
  // position at or past the end into an empty read.
  std::span<JOCTET> bytes(
      source.buffer,
      std::clamp<std::int64_t>(source.end - source.position, 0, sizeof source.buffer));
  if (!source.dataSet->getStream()->readAt(source.position, bytes))
    CodecSupport::guardOf(info).leave();
  source.position += std::ssize(bytes);
  // A block mask can point to the fill bytes before a stream, which libjpeg refuses.
  while (isStart && bytes.size() > 2 && bytes[0] == 0xFF && bytes[1] == 0xFF)
    bytes = bytes.subspan(1);
  // FF FF FF D8 has come down to FF D8 here. The loop stops at two bytes, so it can't run off a
  // buffer of nothing but FF.
  return CodecSupport::takeJpegInput(info, bytes.data(), static_cast<int>(bytes.size()),
                                     isStart);
}

void nitf_skip_input_data(j_decompress_ptr info, long count) {
  CodecSupport::skipJpegInput(info, count);
}

void nitf_term_source(j_decompress_ptr) {}

void setDefault(j_common_ptr info, JHUFF_TBL*& table,
                std::span<std::uint8_t const> counts,
                std::span<std::uint8_t const> values) {
  if (table) return;
  table = jpeg_alloc_huff_table(info);
  *table = {};
  // bits[0] is unused in libjpeg: bits[n] counts the codes of n bits.
  std::ranges::copy(counts, table->bits + 1);
  std::ranges::copy(values, table->huffval);
}

}  // namespace

// libjpeg requires that this doesn't return. The message is made first, from the current error
// state; jpeg_abort then frees the image's memory and makes the decompressor ready for another
// stream; leave() comes last, as nothing after it would run.
void nitf_error_exit(jpeg_common_struct* info) {
  info->err->output_message(info);
  jpeg_abort(info);
  CodecSupport::guardOf(info).leave();
}

void nitf_jpeg_stdio_src(jpeg_decompress_struct* info, NITFDataSet const* dataSet,
                         std::int64_t start) {
  // The permanent pool outlives jpeg_abort, so a later call for another block reuses the same
  // Source.
  if (!info->src)
    info->src = new (info->mem->alloc_small(reinterpret_cast<j_common_ptr>(info),
                                            JPOOL_PERMANENT, sizeof(Source))) Source;
  Source& source = sourceOf(info);
  // An empty buffer makes libjpeg ask for bytes at once and drops what is left of a previous
  // stream.
  source.next_input_byte = nullptr;
  source.bytes_in_buffer = 0;
  source.init_source = nitf_init_source;
  source.fill_input_buffer = nitf_fill_input_buffer;
  source.skip_input_data = nitf_skip_input_data;
  source.resync_to_restart = jpeg_resync_to_restart;
  source.term_source = nitf_term_source;
  source.dataSet = dataSet;
  source.start = start;
}

void nitf_jpeg_set_tables(NITFImageHeader const* header, jpeg_decompress_struct* info) {
  std::string_view const rate = header->getCOMRAT();
  // "00.3" gives "3" and so index 2. Without a dot find returns npos, npos + 1 wraps to 0, and the
  // whole text is read.
  int const index = CodecSupport::intOf(rate.substr(rate.find('.') + 1)) - 1;
  if (index < 0 || index >= std::ssize(quantizationTables)) return;

  auto* const common = reinterpret_cast<j_common_ptr>(info);
  for (JQUANT_TBL*& table : info->quant_tbl_ptrs) {
    if (table) continue;
    table = jpeg_alloc_quant_table(common);
    std::ranges::copy(quantizationTables[index], table->quantval);
    table->sent_table = TRUE;
  }
  for (JHUFF_TBL*& table : info->dc_huff_tbl_ptrs)
    setDefault(common, table, dcCounts, dcValues);
  for (JHUFF_TBL*& table : info->ac_huff_tbl_ptrs)
    setDefault(common, table, acCounts, acValues);
}
