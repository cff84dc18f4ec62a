/*
 * Builds PSD files as byte vectors, from single big-endian numbers up to a whole document. Small
 * pieces are joined into layer records and planes, these into a section, and the section into a
 * file with header and resources. Lengths are computed from the pieces, so a test that wants a
 * wrong one must change the finished bytes.
 */
#pragma once

#include <zlib.h>

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "formats/PSD/libPSD/libPSD.h"

/// Documents put together by hand.
namespace documents {

using Bytes = std::vector<std::uint8_t>;

// Lets a Document close its file when it goes out of scope.
struct Closer {
  void operator()(tenv::libPSD::PSDFile* document) const {
    tenv::libPSD::PSDClose(document);
  }
};
using Document = std::unique_ptr<tenv::libPSD::PSDFile, Closer>;

inline Bytes join(std::initializer_list<Bytes> pieces) {
  Bytes all;
  for (Bytes const& piece : pieces) all.insert(all.end(), piece.begin(), piece.end());
  return all;
}

inline Bytes text(std::string_view letters) { return {letters.begin(), letters.end()}; }
// Keeps the low 16 bits, so -1 becomes FF FF; channel ids and layer counts rely on that.
inline Bytes u16(int n) { return {std::uint8_t(n >> 8), std::uint8_t(n)}; }
// Takes 64 bits so that sizes and negative coordinates both fit; -1 becomes FF FF FF FF.
inline Bytes u32(std::int64_t n) {
  return join({u16(n >> 16 & 0xFFFF), u16(n & 0xFFFF)});
}
inline Bytes sized(Bytes const& bytes) { return join({u32(bytes.size()), bytes}); }

inline Bytes rect(int top, int left, int bottom, int right) {
  return join({u32(top), u32(left), u32(bottom), u32(right)});
}

inline Bytes zipped(Bytes const& bytes) {
  // An upper bound for the buffer; compress then sets the real size, to which the result is cut.
  uLongf size = compressBound(bytes.size());
  Bytes coded(size);
  compress(coded.data(), &size, bytes.data(), bytes.size());
  coded.resize(size);
  return coded;
}

struct Header {
  int channels, height, width, depth = 8, mode = 3;
};

inline Bytes fileOf(Header const& header, Bytes const& merged,
                    Bytes const& layerSection = {}, Bytes const& resources = {}) {
  return join({text("8BPS"), u16(1), Bytes(6), u16(header.channels), u32(header.height),
               u32(header.width), u16(header.depth), u16(header.mode), u32(0),
               sized(resources), sized(layerSection), merged});
}

struct Channel {
  int id;
  Bytes data;  // with its method
};

struct Layer {
  Bytes rect;
  std::vector<Channel> channels;
  // Three empty parts of four bytes: mask, blending ranges and a padded name.
  Bytes extra = Bytes(12);
  Bytes blending = join({text("8BIMnorm"), {255, 0, 0x28, 0}});
};

/// The layer information and an empty global mask.
inline Bytes sectionOf(std::vector<Layer> const& layers, int sign = 1) {
  // Planes are gathered apart, because the records of all layers come before the first plane. A
  // sign of -1 stores the count as negative, which marks the merged image's first extra channel as
  // its transparency.
  Bytes records = u16(sign * static_cast<int>(layers.size())), planes;
  for (Layer const& layer : layers) {
    records = join({records, layer.rect, u16(layer.channels.size())});
    for (auto const& [id, data] : layer.channels) {
      records = join({records, u16(id), u32(data.size())});
      planes = join({planes, data});
    }
    records = join({records, layer.blending, sized(layer.extra)});
  }
  return join({sized(join({records, planes})), u32(0)});
}

}  // namespace documents
