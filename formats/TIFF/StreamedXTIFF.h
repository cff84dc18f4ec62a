#pragma once

#include "core/codec/SeekableDataStreamInterface.h"

struct tiff;

/// Opens a client's stream, then libtiff on it; null, with the stream closed again, when
/// libtiff refuses it. The stream must outlive the handle.
tiff* StreamedXTIFF(Orvi::SeekableDataStreamInterface* stream, char const* name,
                    char const* mode);
/// Closes both.
void StreamedXTIFFClose(tiff* handle, Orvi::SeekableDataStreamInterface* stream);
