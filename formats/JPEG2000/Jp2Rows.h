#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "formats/JPEG2000/Jp2Boxes.h"
#include "formats/JPEG2000/Jp2CodeStream.h"

class Jp2TileDecoder;

/// Rows of 8-bit bands at the reductions that a code stream has. They are decoded in
/// blocks, a tile or a strip of a large one, of which about one row across the image is
/// kept for the next window.
class Jp2Rows {
 public:
  /// `isYcc`: the first three bands become red, green and blue.
  Jp2Rows(Jp2CodeStream const& codeStream, std::vector<Jp2Boxes::Band> const& bands,
          bool isYcc, Jp2Samples samples);
  ~Jp2Rows();

  /// What will be read: an area of the reduced grid, within the image.
  void setWindow(std::span<int const> bands, int reduction, Jp2Rect const& area);
  /// Copies the window's part of a row of that grid, for one of its bands. Throws when it
  /// can't be decoded.
  void copyRow(std::int64_t y, int band, std::uint8_t* line);

 private:
  using Key = std::pair<int, int>;  // reduction, tile
  struct Block {
    Key key;
    Jp2Rect area;
    std::size_t planeBytes;
    std::unique_ptr<std::uint8_t[]> planes;  // one for each of `heldBands_`
  };
  using Blocks = std::list<std::shared_ptr<Block const>>;

  void holdBands(std::vector<int> bands);
  void gatherRow(std::int64_t y);
  std::shared_ptr<Block const> blockAt(std::int64_t x, std::int64_t y);
  Jp2Rect areaToDecode(int tile, std::int64_t x, std::int64_t y) const;
  Jp2Rect stripOf(Jp2Rect const& tile, std::int64_t x, std::int64_t y) const;
  void makeRoomFor(Jp2Rect const& area);
  std::int64_t bytesOf(Jp2Rect const& area) const;
  Block decode(int tile, Jp2Rect const& area);

  Jp2CodeStream const& codeStream_;
  std::vector<Jp2Boxes::Band> const& bands_;
  bool const isYcc_;
  Jp2Samples const samples_;
  std::vector<int> heldBands_;   // ascending
  std::vector<int> components_;  // that are decoded for them, ascending
  int reduction_ = 0;
  Jp2Rect window_;
  bool isFirstWindow_ = true;

  Blocks kept_;  // the one used last comes last
  std::multimap<Key, Blocks::iterator> keptByTile_;
  std::int64_t keptBytes_ = 0;
  /// Side by side across the window, as far as `rowArea_` goes down.
  std::vector<std::shared_ptr<Block const>> row_;
  Jp2Rect rowArea_;
  std::unique_ptr<Jp2TileDecoder> decoder_;  // of the tile that was last decoded in part
};
