/*
 * Describes the start of a texture file as constants and a struct that is read and written in one
 * piece. DDSFilter fills a DDSHeader from the stream and asks it whether the DX10 words follow.
 * The same flags and codes serve pixelFormatOf and setPixelFormat.
 */
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <string_view>

namespace DDS {

// The first letter lands in the lowest byte, as in the file: "DDS " gives 0x20534444. The code
// needs four characters.
constexpr std::uint32_t fourCC(std::string_view code) {
  return code[0] | code[1] << 8 | code[2] << 16 | code[3] << 24;
}

constexpr std::uint32_t magic = fourCC("DDS ");

// Bits of dwFlags
constexpr std::uint32_t DDSD_CAPS = 0x1;
constexpr std::uint32_t DDSD_HEIGHT = 0x2;
constexpr std::uint32_t DDSD_WIDTH = 0x4;
constexpr std::uint32_t DDSD_PITCH = 0x8;
constexpr std::uint32_t DDSD_PIXELFORMAT = 0x1000;
constexpr std::uint32_t DDSD_MIPMAPCOUNT = 0x20000;
constexpr std::uint32_t DDSD_LINEARSIZE = 0x80000;
constexpr std::uint32_t DDSD_DEPTH = 0x800000;

// Bits of the pixel format's dwFlags
constexpr std::uint32_t DDPF_ALPHAPIXELS = 0x1;
constexpr std::uint32_t DDPF_FOURCC = 0x4;
constexpr std::uint32_t DDPF_RGB = 0x40;
constexpr std::uint32_t DDPF_LUMINANCE = 0x20000;
constexpr std::uint32_t DDPF_BUMPLUMINANCE = 0x40000;
constexpr std::uint32_t DDPF_BUMPDUDV = 0x80000;

// Bits of dwCaps and dwCaps2
constexpr std::uint32_t DDSCAPS_COMPLEX = 0x8;
constexpr std::uint32_t DDSCAPS_TEXTURE = 0x1000;
constexpr std::uint32_t DDSCAPS_MIPMAP = 0x400000;
constexpr std::uint32_t DDSCAPS2_CUBEMAP = 0x200;
constexpr std::uint32_t DDSCAPS2_VOLUME = 0x200000;

// Serves as index into DDSCAPS2_CUBEMAP_SURFACES and as the order of the faces in the file, so the
// values must stay 0 to 5.
enum Face : std::int32_t {
  PositiveX,
  NegativeX,
  PositiveY,
  NegativeY,
  PositiveZ,
  NegativeZ,
};
constexpr int numFaces = 6;
/// By Face.
constexpr std::array<std::uint32_t, numFaces> DDSCAPS2_CUBEMAP_SURFACES{
    0x400, 0x800, 0x1000, 0x2000, 0x4000, 0x8000};

enum MapType : std::int32_t { Texture2D = 0, CubeMap = 1, VolumeTexture = 2 };

/// The words after the magic number, as they lie in the file.
struct DDSHeader {
  // The 31 words up to dwReserved2; the dx10 words aren't counted.
  static constexpr std::uint32_t plainBytes = 124;
  static constexpr std::uint32_t pixelFormatBytes = 32;

  std::uint32_t dwSize, dwFlags, dwHeight, dwWidth, dwPitchOrLinearSize, dwDepth,
      dwMipMapCount;
  // Unused here, but it keeps the later members at their places in the file.
  std::uint32_t dwReserved1[11];
  struct {
    std::uint32_t dwSize, dwFlags, dwFourCC, dwRGBBitCount;
    std::array<std::uint32_t, 4> masks;  // red, green, blue, alpha
  } ddspf;
  struct {
    std::uint32_t dwCaps, dwCaps2, dwCaps3, dwCaps4;
  } ddscaps;
  std::uint32_t dwReserved2;
  // Five words that the file has just when hasDX10() holds; otherwise no read fills them.
  struct {
    std::uint32_t dxgiFormat, resourceDimension, miscFlag, arraySize, miscFlags2;
  } dx10;

  bool hasDX10() const {
    // The flag is tested too, since dwFourCC means nothing without it.
    return (ddspf.dwFlags & DDPF_FOURCC) != 0 && ddspf.dwFourCC == fourCC("DX10");
  }
  std::uint32_t storedBytes() const { return hasDX10() ? sizeof *this : plainBytes; }
};

// Headers and deep samples go between file and memory as they are.
static_assert(sizeof(DDSHeader) == 144 && std::endian::native == std::endian::little);

}  // namespace DDS
