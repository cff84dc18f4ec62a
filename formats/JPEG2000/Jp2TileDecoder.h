#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/JPEG2000/Jp2CodeStream.h"
#include "formats/JPEG2000/OpenJpegHandles.h"

/// OpenJPEG on one tile at one reduction. Failures throw Jp2Damage; the decoder must not
/// be used after one.
class Jp2TileDecoder {
 public:
  /// Decoded samples of a component, on that component's own reduced grid.
  struct Plane {
    Jp2Rect area;
    std::int32_t const* samples = nullptr;
  };

  /// `components` ascend.
  Jp2TileDecoder(Jp2CodeStream const& codeStream, int tile, int reduction,
                 std::vector<int> const& components, int threads);
  Jp2TileDecoder(Jp2TileDecoder const&) = delete;
  Jp2TileDecoder& operator=(Jp2TileDecoder const&) = delete;

  bool isFor(int tile, int reduction, int threads) const {
    return tile == tile_ && reduction == reduction_ && threads == threads_ &&
           !codec_.get_deleter().hasLostThreads();
  }
  /// Whether OpenJPEG can decode another part after the first.
  bool isReusable() const {
    return components_.size() == codeStream_.components().size() &&
           !stored_.hasPacketHeaders;
  }
  /// Decodes a part of the tile, given on the reference grid. Answers a plane for each
  /// component of the image, without samples for those that weren't asked for. They last
  /// until the next call.
  std::vector<Plane> decode(Jp2Rect const& area);
  /// For strips of a large tile: OpenJPEG frees all its memory after each, and to get
  /// that back from the system takes longer than to decode. The GNU C library then keeps
  /// it.
  static void keepFreedMemory();

 private:
  void openStream();
  OPJ_SIZE_T read(std::span<std::uint8_t> bytes);

  Jp2CodeStream const& codeStream_;
  int const tile_;
  int const reduction_;
  int const threads_;
  std::vector<OPJ_UINT32> const components_;
  Jp2CodeStream::Tile const stored_;
  std::int64_t position_ = 0;
  bool isDamaged_ = false;  // some bytes couldn't be read
  OpenJpeg::Stream stream_;
  OpenJpeg::Codec codec_;
  OpenJpeg::Image image_;
};
