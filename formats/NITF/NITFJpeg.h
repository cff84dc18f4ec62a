#pragma once

#include <cstdint>

#include "formats/common/libraries/JpegCoder.h"

class NITFDataSet;
class NITFImageHeader;

// What libjpeg needs to decode a block, in a CodecSupport::JpegDecompressor.

/// Has libjpeg print its message, and leaves through the decompressor's guard.
[[noreturn]] void nitf_error_exit(jpeg_common_struct* info);
/// Has it read the data set's file from `start` on.
void nitf_jpeg_stdio_src(jpeg_decompress_struct* info, NITFDataSet const* dataSet,
                         std::int64_t start);
/// Once the stream's header is read: the tables that it left out are those which the
/// compression rate of the image names.
void nitf_jpeg_set_tables(NITFImageHeader const* header, jpeg_decompress_struct* info);
