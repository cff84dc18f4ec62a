#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/ByteReader.h"

namespace HDR {

/// Red, green, blue and their shared exponent.
constexpr int rgbeBytes = 4;

Orvi::FileSpecifier makeFS(wchar_t const* path);

/// Red, green and blue of each pixel, and 1 after them where `numChannels` is 4.
template <int numChannels>
void RGBEToFloat(std::span<std::uint8_t const> rgbe, float* floats);

/// The header of a Radiance picture, and its pixels.
class HDRLoader {
 public:
  static bool IsHDR(Orvi::FileSpecifier const& file);
  /// Whether it is a picture of red, green and blue with its top left pixel first.
  bool Initialize(Orvi::FileSpecifier const& file);

  /// 0 unless `Initialize` answered true.
  int Width() const { return width_; }
  int Height() const { return height_; }

  /// All pixels as the file codes them; null when any can't be decoded. Throws when
  /// there is no room for them.
  std::unique_ptr<std::uint8_t[]> LoadRGBE() const;
  /// The same as red, green and blue floats, for the caller to delete[]. The argument
  /// changes nothing.
  float* Load(bool) const;

 private:
  bool readResolution(std::string_view line);
  /// `planes` has room for a scanline.
  static bool DecompressData(CodecSupport::ByteReader& codes,
                             std::span<std::uint8_t> scanline, std::uint8_t* planes);
  /// The first `done` bytes of the scanline are there already.
  static bool OldDecompressData(CodecSupport::ByteReader& codes,
                                std::span<std::uint8_t> scanline, std::size_t done);

  int width_ = 0;
  int height_ = 0;
  int pixelAspect_ = 1;
  Orvi::FileSpecifier file_;
  std::int64_t headerLength_ = 0;
};

}  // namespace HDR
