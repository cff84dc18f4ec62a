#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"

/// Small files beside an image, found and read whole.
namespace SideFile {

/// The file's bytes; none when it can't be read or has more than `limit`.
std::vector<std::uint8_t> read(Orvi::FileSpecifier const& file, std::int64_t limit);

/// Names the companion of `image` that has `extension` (with or without its dot): asks
/// the finder when there is one, else exchanges the extension in the path. False when
/// there is no such file.
bool find(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
          std::wstring_view extension, Orvi::FindFileInterface* finder,
          Orvi::FileSpecifier& found);

/// Names the file of that path and extension and answers whether it exists. File systems
/// that tell "SCAN.TFW" from "SCAN.TFw" are asked for the extension in capitals and small
/// letters too.
bool exists(std::wstring const& pathWithoutExtension, std::wstring const& extension,
            Orvi::FileSpecifier& found);

/// The path up to the dot of its extension, which is left out.
std::wstring withoutExtension(std::wstring_view path);

}  // namespace SideFile
