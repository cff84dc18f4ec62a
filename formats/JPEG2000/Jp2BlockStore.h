#pragma once

#include <compare>
#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <vector>

#include "formats/JPEG2000/Jp2CodeStream.h"

/// Decoded samples of a part of a tile, at one reduction.
struct Jp2Block {
  Jp2Block(Jp2Rect const& decodedArea, std::vector<int> const& decodedBands);

  std::int64_t planeBytes() const { return area.width() * area.height(); }
  std::int64_t bytes() const { return planeBytes() * std::ssize(bands); }
  /// Whether it has all that another one has.
  bool covers(Jp2Rect const& otherArea, std::vector<int> const& otherBands) const;
  /// A row of one of the bands, from the left of the area on.
  std::uint8_t const* row(std::int64_t y, int band) const;

  Jp2Rect const area;
  std::vector<int> const bands;                  // ascending
  std::unique_ptr<std::uint8_t[]> const planes;  // one for each band
};

/// What was decoded last of all open code streams. Each region of an image is read
/// through a view of its own, and viewers draw the same one again and again.
class Jp2BlockStore {
 public:
  using Block = std::shared_ptr<Jp2Block const>;
  struct Tile {
    Jp2CodeStream const* codeStream;
    int reduction, number;
    auto operator<=>(Tile const&) const = default;
  };

  /// That of the process.
  static Jp2BlockStore& get();

  /// One that has that area and all of these bands, or null.
  Block find(Tile const& tile, Jp2Rect const& area, std::vector<int> const& bands);
  /// How many pixels of that area were decoded for the blocks that are there. Those that
  /// several of them took count again.
  std::int64_t pixelsDecoded(Tile const& tile, Jp2Rect const& area);
  /// Takes the place of those that have nothing else.
  void add(Tile const& tile, Block block);
  /// Whether it could be decoded when that was last tried.
  void setFailed(Tile const& tile, bool hasFailed);
  bool hasFailed(Tile const& tile);
  /// Drops those used longest ago until so much is left at most.
  void shrinkTo(std::int64_t bytes);
  /// Before the code stream goes.
  void drop(Jp2CodeStream const& codeStream);

  /// What a view is about to read, in the image at one reduction.
  struct Window {
    Jp2CodeStream const* codeStream;
    int reduction;
    Jp2Rect area;
    bool operator==(Window const&) const = default;
  };
  /// Answers whether it touches another one of those that were set last, as when a
  /// picture is dragged or read square by square: what lies around is then wanted soon.
  bool setWindow(Window const& window);

  /// Held while a thread decodes all of a strip.
  class Claim {
   public:
    Claim(Tile const& tile, Jp2Rect const& strip) : tile_(tile), strip_(strip) {}
    Claim(Claim const&) = delete;
    Claim& operator=(Claim const&) = delete;
    ~Claim();

   private:
    friend Jp2BlockStore;
    Tile const tile_;
    Jp2Rect const strip_;
  };
  /// Null when another thread has a part of it.
  std::unique_ptr<Claim> claim(Tile const& tile, Jp2Rect const& strip);

 private:
  struct Entry {
    Tile tile;
    Block block;
  };
  using Entries = std::list<Entry>;
  using ByTile = std::multimap<Tile, Entries::iterator>;

  Jp2BlockStore();

  ByTile::iterator remove(ByTile::iterator found);

  std::mutex lock_;
  // All of them under it.
  Entries entries_;  // the one used last comes last
  ByTile byTile_;
  std::int64_t bytes_ = 0;
  std::set<Tile> failed_;
  std::list<Window> windows_;  // the one set last comes last
  std::vector<Claim const*> claims_;
};
