#include "formats/DDS/DDSWriter.h"

#include "core/base/ORVIException.h"
#include "formats/common/io/OutputFile.h"

using CodecSupport::writeBytes;

namespace DDS {

namespace {

// Of the DX10 header
constexpr std::uint32_t twoDimensions = 3;
constexpr std::uint32_t threeDimensions = 4;
constexpr std::uint32_t textureCube = 0x4;

}  // namespace

bool DDSWriter::Construct(MapType type, ImgFormat format, int width, int height,
                          int depth, int mipLevels, std::int64_t dataSize, int pitch,
                          bool wantsDX10) {
  header_ = {};
  header_.dwSize = DDSHeader::plainBytes;
  header_.dwFlags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PIXELFORMAT;
  header_.dwHeight = height;
  header_.dwWidth = width;
  header_.ddscaps.dwCaps = DDSCAPS_TEXTURE;
  if (isBlockFormat(format) && dataSize <= UINT32_MAX) {
    header_.dwFlags |= DDSD_LINEARSIZE;
    header_.dwPitchOrLinearSize = static_cast<std::uint32_t>(dataSize);
  } else if (!isBlockFormat(format) && pitch != 0) {
    header_.dwFlags |= DDSD_PITCH;
    header_.dwPitchOrLinearSize = pitch;
  }
  if (depth != 1) {
    header_.dwFlags |= DDSD_DEPTH;
    header_.dwDepth = depth;
  }
  if (mipLevels != 1) {
    header_.dwFlags |= DDSD_MIPMAPCOUNT;
    header_.dwMipMapCount = mipLevels;
    header_.ddscaps.dwCaps |= DDSCAPS_MIPMAP;
  }
  setMapType(type);
  dataSize_ = dataSize;
  isConstructed_ = setPixelFormat(header_, format, wantsDX10);
  return isConstructed_;
}

void DDSWriter::setMapType(MapType type) {
  header_.dx10.resourceDimension = twoDimensions;
  header_.dx10.arraySize = 1;
  if (type == CubeMap) {
    header_.ddscaps.dwCaps |= DDSCAPS_COMPLEX;
    header_.ddscaps.dwCaps2 = DDSCAPS2_CUBEMAP;
    for (std::uint32_t const face : DDSCAPS2_CUBEMAP_SURFACES)
      header_.ddscaps.dwCaps2 |= face;
    header_.dx10.miscFlag = textureCube;
  } else if (type == VolumeTexture) {
    header_.ddscaps.dwCaps |= DDSCAPS_COMPLEX;
    header_.ddscaps.dwCaps2 = DDSCAPS2_VOLUME;
    header_.dx10.resourceDimension = threeDimensions;
  }
}

bool DDSWriter::Write(Orvi::FileSpecifier const& file, unsigned char const* data) const {
  return Write(
      file, [&](FormatStreamIo& stream) { return writeBytes(stream, data, dataSize_); });
}

bool DDSWriter::Write(Orvi::FileSpecifier const& file,
                      std::function<bool(FormatStreamIo&)> const& writeData) const {
  if (!isConstructed_) return false;
  CodecSupport::OutputFile output;
  output.createOrThrow(file);
  return writeBytes(output.stream(), &magic, sizeof magic) &&
         writeBytes(output.stream(), &header_, header_.storedBytes()) &&
         writeData(output.stream()) && output.complete();
}

}  // namespace DDS
