#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <span>
#include <vector>

#include "formats/JPEG2000/Jp2Ahead.h"
#include "formats/JPEG2000/Jp2BlockDecoder.h"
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
  /// The host reads no further, for now. Any thread can tell.
  void rest() { ahead_.clear(); }

 private:
  using Block = Jp2BlockStore::Block;
  /// An area of a tile that is to be decoded.
  struct Task {
    Jp2BlockStore::Tile tile;
    Jp2Rect strip;  // that it is all or a part of
    Jp2Rect area;
    std::unique_ptr<Jp2BlockStore::Claim> claim = {};  // on all of the strip
    bool isClaimedByOthers = false;
    Block block = {};
    bool hasFailed = false;
    std::exception_ptr failure = {};  // null when it is damaged
  };

  void gatherRow(std::int64_t y);
  Block blockAt(std::int64_t x, std::int64_t y);
  Jp2BlockStore::Tile tileAt(std::int64_t x, std::int64_t y) const;
  Jp2Rect areaOf(Jp2BlockStore::Tile const& tile) const;
  Block knownAt(std::int64_t x, std::int64_t y) const;
  Task taskAt(std::int64_t x, std::int64_t y) const;
  Jp2Rect stripOf(Jp2BlockStore::Tile const& tile, Jp2Rect const& whole, std::int64_t x,
                  std::int64_t y) const;
  void planAhead(std::vector<Task>& tasks, std::int64_t y, int cores) const;
  bool makeRoom(std::vector<Task> const& tasks, std::int64_t y);
  void decode(std::vector<Task>& tasks, int mostCores);
  std::int64_t bytesOf(Jp2Rect const& area) const;

  Jp2CodeStream const& codeStream_;
  Jp2BlockDecoder decoder_;
  int reduction_ = 0;
  Jp2Rect window_;
  bool touchesOthers_ = false;  // the window

  /// Side by side across the window, as far as `rowArea_` goes down.
  std::vector<Block> row_;
  Jp2Rect rowArea_;
  Jp2Ahead ahead_;             // below that row
  std::vector<Block> passed_;  // of a window that is too large to be kept
  std::unique_ptr<Jp2TileDecoder> tileDecoder_;  // of the one last decoded in part
};
