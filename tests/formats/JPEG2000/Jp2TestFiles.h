#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "formats/common/io/ByteOrder.h"
#include "formats/JPEG2000/Jp2Boxes.h"
#include "tests/support/Bytes.h"
#include "tests/support/TemporaryFolder.h"

namespace jp2test {

using testsupport::Bytes;
using testsupport::joined;

/// See the README there.
inline std::filesystem::path pathOf(std::string_view name) {
  return std::filesystem::path(TEST_DATA_FOLDER) / "JPEG2000" / name;
}

inline Bytes bytesOf(std::string_view name) {
  return testsupport::readFile(pathOf(name));
}

/// What the small files hold.
inline int pattern(int x, int y, int band) {
  return 2 * x + 3 * y + 20 * band + x * y % 3;
}

inline Bytes box(std::string_view type, Bytes const& contents) {
  Bytes bytes = joined({Bytes(4), Bytes(type.begin(), type.end()), contents});
  CodecSupport::storeBig<std::uint32_t>(bytes.data(), bytes.size());
  return bytes;
}

/// A JP2 file around a code stream, with these boxes in its header and behind it.
inline Bytes wrapped(std::string_view codeStream, Bytes const& header,
                     Bytes const& behind = {}) {
  return joined({Bytes(Jp2Boxes::signature.begin(), Jp2Boxes::signature.end()),
                 box("jp2h", header), box("jp2c", bytesOf(codeStream)), behind});
}

}  // namespace jp2test
