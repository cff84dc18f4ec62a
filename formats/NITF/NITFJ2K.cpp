/*
 * Presents a byte range of a file as a JPEG 2000 source and decodes rows of pixels from it.
 * NITFJ2K::Open hands such a stream to a view, and read() then selects bands and area, moves to
 * the row and decodes line by line. The view and the selection are shared by all callers, so
 * read() holds a lock throughout.
 */
#include "formats/NITF/NITFJ2K.h"

#include <algorithm>
#include <array>

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFImageHeader.h"

using NITFLocal::compositeBand;

void NITFJ2KStream::Set(std::int64_t offset, std::int64_t length) {
  file_.reset();
  base_ = offset;
  length_ = length;
  ResetJ2K();
}

bool NITFJ2KStream::Open(Orvi::FileSpecifier const& file) {
  file_ = CodecSupport::openFile(file);
  // A segment of 5,000 bytes at 1,000 in a file of 4,000 is cut to 3,000; one that starts behind
  // the end gets 0.
  if (file_) length_ = std::clamp<std::int64_t>(file_->size() - base_, 0, length_);
  return file_ != nullptr;
}

bool NITFJ2KStream::Seek(std::int64_t offset, Origin origin) {
  std::int64_t const from = origin == FromStart     ? 0
                            : origin == FromCurrent ? position_
                                                    : length_;
  // Compared without adding, so that a huge offset can't overflow. A refusal leaves the position
  // as it was.
  if (offset > length_ - from) return false;
  position_ = std::max<std::int64_t>(from + offset, 0);
  return true;
}

bool NITFJ2KStream::read(std::int64_t position, std::span<std::uint8_t> bytes) {
  // Several threads read at once.
  return file_ && file_->readAt(base_ + position, bytes);
}

bool NITFJ2K::Open(Orvi::FileSpecifier const& file, std::int64_t offset,
                   std::int64_t length, bool) {
  auto stream = std::make_unique<NITFJ2KStream>(offset, length);
  view_ = stream->Open(file) ? Jp2View::open(std::move(stream), embedding_) : nullptr;
  // Forgets the old selection, so that the next read sets up the new view.
  band_ = NITFLocal::noBand;
  return view_ != nullptr;
}

bool NITFJ2K::covers(NITFImageHeader const& image) const {
  return view_ && view_->size().width >= image.getColumns() &&
         view_->size().height >= image.getRows() &&
         view_->numBands() >= image.getBandCount();
}

bool NITFJ2K::setView(NITFImageHeader const& image, int band, Jp2View::Area const& area) {
  // `image` isn't compared, so one object has to serve a single image.
  if (band == band_ && area == area_) return true;
  auto const bands = band == compositeBand ? std::span<int const>(image.getColorBands())
                                           : std::span<int const>(&band, 1);
  // Cleared first: after a failure the old selection must not pass for the current one.
  band_ = NITFLocal::noBand;
  if (!view_->setView(bands, area,
                      {area.right - area.left + 1, area.bottom - area.top + 1}))
    return false;
  band_ = band;
  area_ = area;
  return true;
}

bool NITFJ2K::read(NITFImageHeader const& image, int band, Jp2View::Area const& area,
                   int row, int count, std::uint8_t* pixels, std::size_t rowBytes) {
  std::lock_guard const guard(lock_);
  if (!view_ || row < area.top || !setView(image, band, area)) return false;
  bool const isColour = band == compositeBand;
  bool const isYcc = isColour && image.getIREP() == NITFImageHeader::YCbCr601;
  view_->seekLine(row - area.top);
  for (; count > 0; --count, pixels += rowBytes) {
    if (!(isColour ? view_->readLineRgba(pixels) : view_->readLine({&pixels, 1})))
      return false;
    // Converted in place, after the line has delivered Y, Cb and Cr in the places of red, green
    // and blue.
    if (isYcc) NITFUtil::convertPixelsToRgb(pixels, area.right - area.left + 1, 4);
  }
  return true;
}
