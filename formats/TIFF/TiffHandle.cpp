/*
 * Opens TIFF files through libtiff, from an open file whose source the handle owns or from a
 * client's stream, and reads bytes past libtiff's decoders. Opening makes the handle, lets libtiff
 * open the file and then moves to the wanted directory; if either fails, the handle is destroyed
 * and the caller gets null. setUpLibrary has to run before the first open. Reads and moves share
 * one file position and one current directory, which is why they need the lock.
 */
#include "formats/TIFF/TiffHandle.h"

#include <dlfcn.h>
#include <xtiffio.h>

#include <algorithm>
#include <cstdio>

#include "formats/common/CodecSupport.h"
#include "formats/TIFF/StreamedXTIFF.h"
#include "formats/TIFF/TiffLayout.h"

namespace {

/// libtiff calls libgeotiff from now on, and can outlive us in a host that uses it too.
void keepGeoTiffLoaded() {
  Dl_info library;
  // RTLD_NOLOAD only finds the library that is loaded already, and RTLD_NODELETE keeps it in
  // memory until the process ends.
  if (dladdr(reinterpret_cast<void*>(&XTIFFInitialize), &library))
    dlopen(library.dli_fname, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

}  // namespace

void TiffHandle::setUpLibrary() {
  // These handlers belong to the whole process, not to one handle.
  TIFFSetErrorHandler(nullptr);
  TIFFSetWarningHandler(nullptr);
  // Otherwise the first open does it, and two at once make libtiff call itself for ever.
  XTIFFInitialize();
  keepGeoTiffLoaded();
}

bool TiffHandle::standOn(std::uint64_t directory) {
  // Offset 0 stands for the first directory, where a new handle is anyway. The comparison spares
  // reading the same directory again.
  return tiff_ && (directory == 0 || TIFFCurrentDirOffset(tiff_) == directory ||
                   TIFFSetSubDirectory(tiff_, directory));
}

// The handles are made first: what libtiff then opens has its owner.

std::unique_ptr<TiffHandle> TiffHandle::open(Orvi::FileSpecifier const& file) {
  return open(CodecSupport::openFile(file), file.path().c_str());
}

std::unique_ptr<TiffHandle> TiffHandle::open(std::shared_ptr<FormatStreamIo const> file,
                                             char const* name, std::uint64_t directory) {
  if (!file) return nullptr;
  std::unique_ptr<TiffHandle> handle(new TiffHandle);
  handle->source_ = std::make_unique<TiffFileSource>(std::move(file), directory);
  handle->tiff_ = handle->source_->open(name);
  return handle->standOn(directory) ? std::move(handle) : nullptr;
}

std::unique_ptr<TiffHandle> TiffHandle::twin() const {
  if (!source_) return nullptr;
  // Starts from where this handle stands now, so nobody may move it meanwhile.
  return open(source_->file(), TIFFFileName(tiff_), TIFFCurrentDirOffset(tiff_));
}

std::unique_ptr<TiffHandle> TiffHandle::open(Orvi::SeekableDataStreamInterface& stream,
                                             std::uint64_t directory) {
  std::unique_ptr<TiffHandle> handle(new TiffHandle);
  handle->tiff_ = StreamedXTIFF(&stream, "TIFF_STREAM", "r");
  return handle->standOn(directory) ? std::move(handle) : nullptr;
}

TiffHandle::~TiffHandle() {
  // Closed here, before the members go, because source_ has to outlive what libtiff does while
  // closing.
  if (tiff_) XTIFFClose(tiff_);
}

bool TiffHandle::toNextDirectory() {
  // Where libtiff can't read the tags, it knows the next directory all the same.
  std::uint64_t offset;
  // An offset that stays the same after a failure means no progress, and ends the loop.
  do {
    offset = TIFFCurrentDirOffset(tiff_);
    if (TIFFReadDirectory(tiff_)) return true;
  } while (!TIFFLastDirectory(tiff_) && TIFFCurrentDirOffset(tiff_) != offset);
  return false;
}

std::int64_t TiffHandle::readAt(tiff* file, std::uint64_t offset,
                                std::span<std::uint8_t> bytes) {
  thandle_t const data = TIFFClientdata(file);
  // A failed seek looks like the end of the file: 0 bytes.
  if (TIFFGetSeekProc(file)(data, offset, SEEK_SET) != offset) return 0;
  auto const wanted = static_cast<tmsize_t>(bytes.size());
  return std::max<tmsize_t>(TIFFGetReadProc(file)(data, bytes.data(), wanted), 0);
}

std::int64_t TiffHandle::readSamplesAt(std::uint64_t offset, TiffLayout const& layout,
                                       std::span<std::uint8_t> samples) const {
  std::int64_t const got = readAt(offset, samples);
  // These bytes skip libtiff's decoding, so the bit and byte order are put right here, and only
  // for what was read. Of 7 bytes of 16-bit samples, 3 samples are swapped and the last byte
  // stays.
  if (layout.isLowBitFirst) TIFFReverseBits(samples.data(), got);
  if (!TIFFIsByteSwapped(tiff_)) return got;
  if (layout.bitsPerSample == 16)
    TIFFSwabArrayOfShort(reinterpret_cast<std::uint16_t*>(samples.data()), got / 2);
  else if (layout.bitsPerSample == 32)
    TIFFSwabArrayOfLong(reinterpret_cast<std::uint32_t*>(samples.data()), got / 4);
  return got;
}

std::uint64_t TiffHandle::size() const {
  return TIFFGetSizeProc(tiff_)(TIFFClientdata(tiff_));
}

std::uint64_t TiffHandle::offsetOf(std::uint32_t block) const {
  int failed = 0;
  std::uint64_t const offset = TIFFGetStrileOffsetWithErr(tiff_, block, &failed);
  // libtiff says so once, and 0 from then on.
  if (failed) offsetsLost_ = true;
  // After one failure a 0 may mean a lost table as well as an omitted block, so it no longer
  // counts as omitted.
  return failed || (offset == 0 && offsetsLost_) ? unknownOffset : offset;
}
