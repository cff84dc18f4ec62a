#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"

/// Small files beside an image, found and read whole.
namespace SideFile {

/// The file's bytes; none when there is no such file or it has more than `limit`. Throws
/// when there is one that can't be opened, as when too many files are open.
std::vector<std::uint8_t> read(Orvi::FileSpecifier const& file, std::int64_t limit);

/// What was in a side file when an image was opened: all its frames and copies read the
/// same, whatever is saved over the file. Null for one that is to be written.
using Content = std::shared_ptr<std::vector<std::uint8_t> const>;

Content contentOf(Orvi::FileSpecifier const& file, std::int64_t limit);
/// What was found, but only once: a client who reads again may have written the file or
/// named another.
std::vector<std::uint8_t> take(Content& found, Orvi::FileSpecifier const& file,
                               std::int64_t limit);

/// Asks for the companion of `image` that has `extension` (with or without its dot): the
/// client's finder, else the one that looks beside the image.
bool ask(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
         std::wstring_view extension, Orvi::FindFileInterface* finder,
         Orvi::FileSpecifier& found);

/// The same, and false when there is no such file.
bool find(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
          std::wstring_view extension, Orvi::FindFileInterface* finder,
          Orvi::FileSpecifier& found);

}  // namespace SideFile
