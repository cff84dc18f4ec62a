#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "formats/JPEG2000/Jp2BlockStore.h"
#include "formats/JPEG2000/Jp2Boxes.h"
#include "formats/JPEG2000/Jp2CodeStream.h"

class Jp2TileDecoder;

/// Rows of 8-bit bands at the reductions that a code stream has. They are decoded in
/// blocks, a tile or a strip of a large one, and kept for the next window, which can be
/// another object's.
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
  using Block = Jp2BlockStore::Block;

  void chooseBands(std::vector<int> wanted);
  void gatherRow(std::int64_t y);
  Block blockAt(std::int64_t x, std::int64_t y);
  Jp2Rect stripOf(Jp2BlockStore::Tile const& tile, Jp2Rect const& whole, std::int64_t x,
                  std::int64_t y) const;
  std::int64_t bytesOf(Jp2Rect const& area) const;
  Block decode(int tile, Jp2Rect const& area);

  Jp2CodeStream const& codeStream_;
  std::vector<Jp2Boxes::Band> const& bands_;
  bool const isYcc_;
  Jp2Samples const samples_;
  std::vector<int> wantedBands_;  // ascending
  std::vector<int> components_;   // that are decoded for them, ascending
  int reduction_ = 0;
  Jp2Rect window_;
  bool touchesOthers_ = false;  // the window

  /// Side by side across the window, as far as `rowArea_` goes down.
  std::vector<Block> row_;
  Jp2Rect rowArea_;
  std::vector<Block> passed_;                // of a window that is too large to be kept
  std::unique_ptr<Jp2TileDecoder> decoder_;  // of the tile that was last decoded in part
};
