#include "formats/TIFF/TiffHandle.h"

#include <xtiffio.h>

#include <algorithm>
#include <cstdio>
#include <limits>

#include "formats/common/CodecSupport.h"
#include "formats/TIFF/StreamedXTIFF.h"

TiffHandle::TiffHandle(tiff* opened, std::unique_ptr<TiffFileSource> source)
    : source_(std::move(source)), tiff_(opened) {}

std::unique_ptr<TiffHandle> TiffHandle::standingOn(
    std::uint64_t directory, tiff* opened, std::unique_ptr<TiffFileSource> source) {
  if (!opened) return nullptr;
  std::unique_ptr<TiffHandle> handle(new TiffHandle(opened, std::move(source)));
  if (directory != 0 && TIFFCurrentDirOffset(opened) != directory &&
      !TIFFSetSubDirectory(opened, directory))
    return nullptr;
  return handle;
}

std::unique_ptr<TiffHandle> TiffHandle::open(Orvi::FileSpecifier const& file,
                                             char const* mode) {
  if (mode[0] == 'r') return openAt(file, 0);
  std::string const path = file.path();
  return standingOn(0, path.empty() ? nullptr : XTIFFOpen(path.c_str(), mode), nullptr);
}

std::unique_ptr<TiffHandle> TiffHandle::openAt(Orvi::FileSpecifier const& file,
                                               std::uint64_t directory) {
  auto stream = CodecSupport::openFile(file);
  if (!stream) return nullptr;
  auto source = std::make_unique<TiffFileSource>(std::move(stream), directory);
  tiff* const opened = source->open(file.path().c_str());
  return standingOn(directory, opened, std::move(source));
}

std::unique_ptr<TiffHandle> TiffHandle::openAt(Orvi::SeekableDataStreamInterface& stream,
                                               std::uint64_t directory) {
  return standingOn(directory, StreamedXTIFF(&stream, "TIFF_STREAM", "r"), nullptr);
}

TiffHandle::~TiffHandle() { XTIFFClose(tiff_); }

std::int64_t TiffHandle::readAt(std::uint64_t offset,
                                std::span<std::uint8_t> bytes) const {
  if (source_) return source_->readAt(offset, bytes);
  thandle_t const file = TIFFClientdata(tiff_);
  if (TIFFGetSeekProc(tiff_)(file, offset, SEEK_SET) != offset) return 0;
  auto const wanted = static_cast<tmsize_t>(bytes.size());
  return std::max<tmsize_t>(TIFFGetReadProc(tiff_)(file, bytes.data(), wanted), 0);
}

std::uint64_t TiffHandle::size() const {
  return TIFFGetSizeProc(tiff_)(TIFFClientdata(tiff_));
}

std::uint64_t TiffHandle::offsetOf(std::uint32_t block) const {
  int failed = 0;
  std::uint64_t const offset = TIFFGetStrileOffsetWithErr(tiff_, block, &failed);
  // libtiff says so once, and 0 from then on.
  if (failed) offsetsLost_ = true;
  return failed || (offset == 0 && offsetsLost_)
             ? std::numeric_limits<std::int64_t>::max()
             : offset;
}
