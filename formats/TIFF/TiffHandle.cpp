#include "formats/TIFF/TiffHandle.h"

#include <xtiffio.h>

#include <algorithm>
#include <cstdio>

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

std::int64_t TiffHandle::readAt(std::uint64_t offset,
                                std::span<std::uint8_t> bytes) const {
  thandle_t const file = TIFFClientdata(tiff_);
  if (TIFFGetSeekProc(tiff_)(file, offset, SEEK_SET) != offset) return 0;
  auto const wanted = static_cast<tmsize_t>(bytes.size());
  return std::max<tmsize_t>(TIFFGetReadProc(tiff_)(file, bytes.data(), wanted), 0);
}

std::uint64_t TiffHandle::size() const {
  return TIFFGetSizeProc(tiff_)(TIFFClientdata(tiff_));
}
