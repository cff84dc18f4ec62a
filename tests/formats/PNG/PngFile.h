/*
 * Puts PNG files together from chunks and rows and takes chunk data out of them again, using zlib
 * for packing and checksums. A test describes the header and any extra chunks, and file() adds the
 * signature, lengths, sums, the packed rows and the end. The reader dataOf trusts the lengths it
 * finds, so it is meant for whole files.
 */
#pragma once

#include <zlib.h>

#include <cstdint>
#include <string>
#include <vector>

#include "formats/common/io/ByteOrder.h"

/// PNG files put together and taken apart without libpng.
namespace pngfile {

using Bytes = std::vector<std::uint8_t>;

enum ColorType : std::uint8_t { Gray = 0, Rgb = 2, Palette = 3, GrayAlpha = 4, Rgba = 6 };

struct Chunk {
  std::string type;
  Bytes data;
};

// Bytes is a standard vector, so argument lookup doesn't find this operator; code elsewhere needs
// a using directive for the namespace.
inline Bytes operator+(Bytes left, Bytes const& right) {
  left.insert(left.end(), right.begin(), right.end());
  return left;
}

inline Bytes big(std::uint32_t number) {
  Bytes bytes(4);
  CodecSupport::storeBig<std::uint32_t>(bytes.data(), number);
  return bytes;
}

inline Bytes text(std::string const& words) { return {words.begin(), words.end()}; }

inline Chunk header(int width, int height, std::uint8_t depth, ColorType type,
                    bool isInterlaced = false) {
  return {"IHDR", big(width) + big(height) + Bytes{depth, type, 0, 0, isInterlaced}};
}

inline Bytes deflated(Bytes const& plain, int level = 6) {
  uLongf size = compressBound(plain.size());
  Bytes packed(size);
  compress2(packed.data(), &size, plain.data(), plain.size(), level);
  packed.resize(size);
  return packed;
}

inline Bytes inflated(Bytes const& packed) {
  // The plain data has to fit into 4096 bytes, which is enough for small pictures.
  uLongf size = 4096;
  Bytes plain(size);
  uncompress(plain.data(), &size, packed.data(), packed.size());
  plain.resize(size);
  return plain;
}

/// `lines` are the rows, each behind the byte that names its filter.
inline Bytes file(Chunk const& head, std::vector<Chunk> chunks, Bytes const& lines,
                  int level = 6) {
  // The extra chunks keep their order between header and rows, so a palette has to be given before
  // chunks that depend on it.
  chunks.insert(chunks.begin(), head);
  chunks.push_back({"IDAT", deflated(lines, level)});
  chunks.push_back({"IEND", {}});
  Bytes bytes = text("\x89PNG\r\n\x1a\n");
  for (Chunk const& chunk : chunks) {
    // The sum covers the type and the data but not the length.
    Bytes const body = text(chunk.type) + chunk.data;
    bytes =
        bytes + big(chunk.data.size()) + body + big(crc32(0, body.data(), body.size()));
  }
  return bytes;
}

/// The data of all chunks of a type, one after the other.
inline Bytes dataOf(Bytes const& file, std::string const& type) {
  Bytes data;
  for (auto at = file.begin() + 8; at < file.end();) {
    auto const length = CodecSupport::loadBig<std::uint32_t>(&*at);
    if (std::string(at + 4, at + 8) == type)
      data.insert(data.end(), at + 8, at + 8 + length);
    // Length, type and sum take four bytes each. A header with 13 bytes of data thus moves on by
    // 25, from offset 8 to 33.
    at += length + 12;
  }
  return data;
}

}  // namespace pngfile
