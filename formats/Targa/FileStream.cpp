/*
 * Unpacks run-length encoded pixels in requests of whatever length the caller likes. `readPixels`
 * picks the `unpack` for the pixel size, and what is left of a packet waits in the members for the
 * next call. Whether the file ran out is asked once, after the whole request.
 */
#include "formats/Targa/FileStream.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "core/image/ImageConstructionException.h"

namespace {

constexpr std::uint8_t runFlag = 0x80;

}  // namespace

FileStream::FileStream(Orvi::SeekableDataStreamInterface& stream, std::int64_t offset,
                       int pixelBytes)
    : bytes_(stream, offset), pixelBytes_(pixelBytes) {}

template <std::size_t pixelBytes>
void FileStream::unpack(std::span<std::uint8_t> pixels) {
  while (!pixels.empty()) {
    if (pending_ == 0) {
      std::uint8_t const packet = bytes_.take();
      // The low seven bits hold the count less one: 0x83 is a run of 4 pixels, 0x03 announces 4
      // pixels stored singly.
      pending_ = (packet & ~runFlag) + 1;
      isRun_ = packet & runFlag;
      if (isRun_)
        for (std::size_t i = 0; i < pixelBytes; ++i) runPixel_[i] = bytes_.take();
    }
    // `pixels` must hold whole pixels: with a part of one left, the count would be 0 and the loop
    // wouldn't end.
    std::size_t const count = std::min(pending_, pixels.size() / pixelBytes);
    if (isRun_) {
      std::array<std::uint8_t, pixelBytes> pixel;
      std::memcpy(pixel.data(), runPixel_, pixelBytes);
      for (std::size_t i = 0; i < count; ++i)
        std::memcpy(&pixels[i * pixelBytes], pixel.data(), pixelBytes);
    } else {
      bytes_.take(pixels.first(count * pixelBytes));
    }
    pending_ -= count;
    pixels = pixels.subspan(count * pixelBytes);
  }
}

void FileStream::readPixels(std::span<std::uint8_t> pixels) {
  // Pixels have 1 to 4 bytes; the table has no entry for other sizes.
  constexpr std::array unpackers{&FileStream::unpack<1>, &FileStream::unpack<2>,
                                 &FileStream::unpack<3>, &FileStream::unpack<4>};
  (this->*unpackers[pixelBytes_ - 1])(pixels);
  if (bytes_.hasEnded())
    throw new Orvi::ImageConstructionException(Orvi::AsciiStringBuffer("Image::Image"),
                                               Orvi::ImageConstructionException::NoRoom);
}
