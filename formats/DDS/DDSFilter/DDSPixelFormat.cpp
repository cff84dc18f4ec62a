/*
 * Translates between what a header states about its pixels and an ImgFormat, in both directions,
 * over the same tables. Reading takes the DX10 number if there is one, else compares masks or
 * looks up a code. Writing tries masks, then codes, then a DX10 number. The tables are searched
 * from the top, so the order of entries with the same format or code matters.
 */
#include "formats/DDS/DDSFilter/DDSPixelFormat.h"

namespace DDS {

namespace {

struct Masked {
  std::uint32_t flag;
  DDSPixelFormat pixels;
};

// A match needs the kind, the bit count and all four masks. Equal masks can thus stand for two
// formats: 16 bits of 0xFFFF are R16F under DDPF_RGB and L16 under DDPF_LUMINANCE.
constexpr Masked formatArr[] = {
    {DDPF_RGB, {8, {0xE0, 0x1C, 0x03, 0}, R3G3B2}},
    {DDPF_RGB, {16, {0xF800, 0x07E0, 0x001F, 0}, R5G6B5}},
    {DDPF_RGB, {16, {0x7C00, 0x03E0, 0x001F, 0x8000}, A1R5G5B5}},
    {DDPF_RGB, {16, {0x0F00, 0x00F0, 0x000F, 0xF000}, A4R4G4B4}},
    {DDPF_RGB, {16, {0x00E0, 0x001C, 0x0003, 0xFF00}, A8R3G3B2}},
    {DDPF_RGB, {16, {0x0F00, 0x00F0, 0x000F, 0}, X4R4G4B4}},
    {DDPF_RGB, {24, {0xFF0000, 0x00FF00, 0x0000FF, 0}, R8G8B8}},
    {DDPF_RGB, {16, {0xFFFF, 0, 0, 0}, R16F}},
    {DDPF_RGB, {32, {0x00FF0000, 0x0000FF00, 0x000000FF, 0}, X8R8G8B8}},
    {DDPF_RGB, {32, {0x000000FF, 0x0000FF00, 0x00FF0000, 0}, X8B8G8R8}},
    {DDPF_RGB, {32, {0x00FF0000, 0x0000FF00, 0x000000FF, 0xFF000000}, A8R8G8B8}},
    {DDPF_RGB, {32, {0x000000FF, 0x0000FF00, 0x00FF0000, 0xFF000000}, A8B8G8R8}},
    {DDPF_RGB, {32, {0x3FF00000, 0x000FFC00, 0x000003FF, 0xC0000000}, A2R10G10B10}},
    {DDPF_RGB, {32, {0x000003FF, 0x000FFC00, 0x3FF00000, 0xC0000000}, A2B10G10R10}},
    {DDPF_LUMINANCE, {8, {0x0F, 0, 0, 0xF0}, A4L4}},
    {DDPF_LUMINANCE, {16, {0x00FF, 0, 0, 0xFF00}, A8L8}},
    {DDPF_LUMINANCE, {8, {0xFF, 0, 0, 0}, L8}},
    {DDPF_LUMINANCE, {16, {0xFFFF, 0, 0, 0}, L16}},
};

struct Coded {
  std::uint32_t code;
  DDSPixelFormat pixels;
};

/// The first code of a format is the one that is written.
constexpr Coded codedFormats[] = {
    {fourCC("DXT1"), {4, {}, BC1}},
    {fourCC("DXT2"), {8, {}, BC2}},
    {fourCC("DXT3"), {8, {}, DXT3}},
    {fourCC("DXT4"), {8, {}, BC3}},
    {fourCC("DXT5"), {8, {}, DXT5}},
    {fourCC("ATI1"), {4, {}, BC4}},
    {fourCC("BC4U"), {4, {}, BC4}},
    {fourCC("BC4S"), {8, {}, BC4Signed}},
    {fourCC("ATI2"), {8, {}, BC5}},
    {fourCC("BC5U"), {8, {}, BC5}},
    {fourCC("BC5S"), {8, {}, BC5Signed}},
    {36, {64, {16, 16, 16, 16}, A16B16G16R16}},
    {111, {16, {16, 0, 0, 0}, R16F}},
    {112, {32, {16, 16, 0, 0}, G16R16F}},
    {113, {64, {16, 16, 16, 16}, A16B16G16R16F}},
    {114, {32, {32, 0, 0, 0}, R32F}},
    {115, {64, {32, 32, 0, 0}, G32R32F}},
    {116, {128, {32, 32, 32, 32}, A32B32G32R32F}},
};

// Both ends belong to the range. Neighbouring numbers fold into one format: 28 lies in 27 to 32
// and gives A8B8G8R8.
struct DxgiRange {
  std::uint32_t first, last;
  DDSPixelFormat pixels;
};

constexpr DxgiRange dxgiFormats[] = {
    {1, 2, {128, {}, A32B32G32R32F}},
    {9, 10, {64, {}, A16B16G16R16F}},
    {11, 14, {64, {}, A16B16G16R16}},
    {27, 32, {32, {}, A8B8G8R8}},
};

bool isDxgiBlockFormat(std::uint32_t number) {
  // The bound keeps out 100 and 101, which isBlockFormat accepts as DXT3 and DXT5 but which aren't
  // DXGI's numbers. It is tested before the cast, so large numbers never become an ImgFormat.
  return number <= BC7Srgb && isBlockFormat(static_cast<ImgFormat>(number));
}

DDSPixelFormat fromDxgi(std::uint32_t number) {
  for (auto const& [first, last, pixels] : dxgiFormats)
    if (number >= first && number <= last) return pixels;
  // A bit count of 0 does no harm, because the sizes of block formats come from their decoder.
  if (isDxgiBlockFormat(number)) return {0, {}, static_cast<ImgFormat>(number)};
  return {};
}

}  // namespace

DDSPixelFormat pixelFormatOf(DDSHeader const& header) {
  if (header.hasDX10()) return fromDxgi(header.dx10.dxgiFormat);
  auto const& stated = header.ddspf;
  // DDPF_RGB wins over DDPF_LUMINANCE, and either of them keeps the code from being looked at.
  std::uint32_t const kind =
      stated.dwFlags & DDPF_RGB ? DDPF_RGB : stated.dwFlags & DDPF_LUMINANCE;
  if (kind != 0) {
    // DDPF_ALPHAPIXELS isn't consulted; the alpha mask alone separates A8R8G8B8 from X8R8G8B8.
    for (auto const& [flag, pixels] : formatArr)
      if (flag == kind && pixels.bitCount == stated.dwRGBBitCount &&
          pixels.masks == stated.masks)
        return pixels;
  } else if (stated.dwFlags & DDPF_FOURCC) {
    for (auto const& [code, pixels] : codedFormats)
      if (code == stated.dwFourCC) return pixels;
  }
  return {};
}

bool setPixelFormat(DDSHeader& header, ImgFormat format, bool wantsDX10) {
  auto& stated = header.ddspf;
  // Clears masks and codes left from an earlier format. The header is changed even if the result
  // is false.
  stated = {DDSHeader::pixelFormatBytes, DDPF_FOURCC, 0, 0, {}};
  for (auto const& [flag, pixels] : formatArr) {
    if (pixels.format != format) continue;
    // Replaces DDPF_FOURCC, so hasDX10() turns false for masked formats. R16F is in both tables
    // and gets masks, as this one comes first.
    stated.dwFlags = flag | (pixels.masks[3] != 0 ? DDPF_ALPHAPIXELS : 0);
    stated.dwRGBBitCount = pixels.bitCount;
    stated.masks = pixels.masks;
    return true;
  }
  for (auto const& [code, pixels] : codedFormats) {
    // With wantsDX10 no code is accepted, and the search falls through to the DX10 header.
    if (pixels.format != format || wantsDX10) continue;
    stated.dwFourCC = code;
    return true;
  }
  stated.dwFourCC = fourCC("DX10");
  // The enum's value is written as it is, which is right just for the block formats with DXGI's
  // numbers; the test below rejects others, such as DXT5.
  header.dx10.dxgiFormat = format;
  return isDxgiBlockFormat(format);
}

}  // namespace DDS
