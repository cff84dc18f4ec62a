#include "formats/TIFF/TiffHandle.h"

#include <xtiffio.h>

#include "formats/TIFF/StreamedXTIFF.h"

std::unique_ptr<TiffHandle> TiffHandle::open(Orvi::FileSpecifier const& file,
                                             char const* mode) {
  std::string const path = file.path();
  tiff* const opened = path.empty() ? nullptr : XTIFFOpen(path.c_str(), mode);
  return std::unique_ptr<TiffHandle>(opened ? new TiffHandle(opened) : nullptr);
}

std::unique_ptr<TiffHandle> TiffHandle::open(Orvi::SeekableDataStreamInterface& stream,
                                             char const* mode) {
  tiff* const opened = StreamedXTIFF(&stream, "TIFF_STREAM", mode);
  return std::unique_ptr<TiffHandle>(opened ? new TiffHandle(opened) : nullptr);
}

TiffHandle::~TiffHandle() { XTIFFClose(tiff_); }
