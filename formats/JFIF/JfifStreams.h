#pragma once

#include "core/codec/DataStreamInterface.h"
#include "formats/common/libraries/JpegCoder.h"

// libjpeg on data streams, for a JpegDecompressor or JpegCompressor.

void jfif_read_error_exit(j_common_ptr info);
void jfif_write_error_exit(j_common_ptr info);

/// Reads from where the stream stands. Can fail as any call of libjpeg.
void jpeg_streamio_src(j_decompress_ptr info, Orvi::DataStreamInterface* stream);
/// Writes where the stream stands, and neither flushes nor closes it. Can fail too.
void jpeg_streamio_dest(j_compress_ptr info, Orvi::DataStreamInterface* stream);
