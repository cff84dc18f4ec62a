#pragma once

#include <cstdint>
#include <functional>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/DDS/DDSFilter/DDSHeader.h"
#include "formats/DDS/DDSFilter/DDSPixelFormat.h"

namespace DDS {

/// Makes a header, and a file of it and the surfaces.
class DDSWriter {
 public:
  /// False for a format that no header can name. A `pitch` of 0 is left out.
  bool Construct(MapType type, ImgFormat format, int width, int height, int depth,
                 int mipLevels, std::int64_t dataSize, int pitch, bool wantsDX10 = false);

  /// Throws when no new file of that name can be made. False leaves no file.
  bool Write(Orvi::FileSpecifier const& file, unsigned char const* data) const;
  /// The same for surfaces that come piece by piece.
  bool Write(Orvi::FileSpecifier const& file,
             std::function<bool(FormatStreamIo&)> const& writeData) const;

 private:
  void setMapType(MapType type);

  DDSHeader header_{};
  bool isConstructed_ = false;
  std::int64_t dataSize_ = 0;
};

}  // namespace DDS
