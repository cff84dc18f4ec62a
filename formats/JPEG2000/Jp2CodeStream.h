#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/JPEG2000/Jp2Boxes.h"
#include "formats/JPEG2000/Jp2Source.h"

/// A rectangle of the reference grid or of a reduction of it, without its right and lower
/// edge.
struct Jp2Rect {
  std::int64_t left = 0, top = 0, right = 0, bottom = 0;

  std::int64_t width() const { return right - left; }
  std::int64_t height() const { return bottom - top; }
  bool isEmpty() const { return width() <= 0 || height() <= 0; }
  std::int64_t size() const { return isEmpty() ? 0 : width() * height(); }
  /// With so many more on each side.
  Jp2Rect grown(std::int64_t by) const {
    return {left - by, top - by, right + by, bottom + by};
  }
  /// The samples that are left of it when only every so many columns and rows have one.
  Jp2Rect sampled(std::int64_t stepX, std::int64_t stepY) const;
  /// The same after halving both so many times.
  Jp2Rect reduced(int reduction) const;
  Jp2Rect within(Jp2Rect const& other) const;
  bool operator==(Jp2Rect const&) const = default;
};

/// What can't be decoded throws it on threads of our own: the library's exceptions take
/// their memory from the host, which may have no other threads.
struct Jp2Damage {};

/// The markers of a code stream, and where its tiles lie.
///
/// OpenJPEG is handed each tile as a code stream of its own. With all of them it would
/// take kilobytes for every tile of the file, and could not decode a large one in strips.
/// It also takes whatever memory the markers ask for, so they are weighed here first.
class Jp2CodeStream {
 public:
  /// A row of the image is held many times over.
  static constexpr int mostColumns = 1 << 22;

  struct Component {
    Jp2Depth depth;
    int stepX, stepY;  // between its samples on the reference grid
  };

  /// A code stream of one tile: `header`, `data` from the source, and the end marker.
  struct Tile {
    std::vector<std::uint8_t> header;
    std::vector<Jp2Range> data;
    bool hasPacketHeaders = false;  // in the header, apart from the data
  };

  /// Reads the main header, and throws when that is damaged.
  Jp2CodeStream(Jp2Source& source, Jp2Range range);

  Jp2Source& source() const { return source_; }
  /// In pixels.
  Jp2Rect image() const { return grid_.sampled(pixelX_, pixelY_); }
  std::vector<Component> const& components() const { return components_; }
  /// Whether the first three components are coded together.
  bool hasComponentTransform() const { return coding_.hasTransform; }
  /// OpenJPEG leaves parts of such tiles grey, unless it decodes all of one.
  bool isHighThroughput() const { return coding_.isHighThroughput; }

  /// Where no component has a sample at every point of the reference grid, and an image
  /// of that size counts its samples, these become the pixels. Throws when each component
  /// has others.
  void countSamples(std::int64_t columns, std::int64_t rows);

  /// Goes through the rest once, as far as it is whole. What follows needs that.
  void findTiles();
  /// How often all tiles can be halved.
  int strongestReduction() const { return coding_.fewestLevels; }
  /// The number of the tile with that point of the image.
  int tileAt(std::int64_t x, std::int64_t y) const;
  Jp2Rect areaOf(int tile) const;
  /// Throws Jp2Damage when the tile is missing, cut off, or asks for more than its bytes
  /// can fill.
  Tile tile(int number) const;

 private:
  static constexpr int mostResolutions = 33;
  /// Sides of code blocks and precincts are powers of two.
  struct Exponents {
    int x = 15, y = 15;
  };
  /// The costliest of the ways in which components and tiles are coded.
  struct Coding {
    bool hasTransform = false;
    bool isHighThroughput = false;
    int layers = 0;
    int fewestLevels = mostResolutions;
    int mostLevels = 0;
    Exponents block;
    std::array<Exponents, mostResolutions> precinct;  // by reduction
  };
  struct StoredTile {
    std::vector<std::uint8_t> markers;
    std::vector<std::uint8_t> packetHeaders;  // where they are set apart
    std::vector<Jp2Range> data;
    std::size_t partsAnnounced = 0;  // 0: not said
  };

  std::vector<std::uint8_t> bytesAt(std::int64_t position, std::int64_t count) const;
  std::uint16_t wordAt(std::int64_t position) const;
  void readSize(std::span<std::uint8_t const> segment);
  /// Appends those that decoding needs to `kept`, and what the markers `packed` hold to
  /// `packetHeaders`. Answers where the marker `last` stands.
  std::int64_t readMarkers(std::int64_t position, std::uint16_t last,
                           std::vector<std::uint8_t>& kept, std::uint16_t packed,
                           std::vector<std::uint8_t>& packetHeaders);
  void noteCoding(std::uint16_t marker, std::span<std::uint8_t const> contents);
  /// Answers where the next one starts.
  std::int64_t readTilePart(std::int64_t position);
  bool isAffordable(Jp2Rect const& area, std::int64_t bytes) const;

  Jp2Source& source_;
  Jp2Range const range_;
  // Of the reference grid, as are the tiles.
  Jp2Rect grid_;
  Jp2Rect firstTile_;  // not cut to the image
  int pixelX_ = 1;
  int pixelY_ = 1;
  int tilesAcross_ = 0;
  int numTiles_ = 0;
  std::vector<Component> components_;
  Coding coding_;
  std::vector<std::uint8_t> header_;
  std::vector<std::uint8_t> packetHeaders_;  // of all tiles, where they stand together
  std::size_t packetHeadersTaken_ = 0;
  std::int64_t firstTilePart_ = 0;
  std::vector<StoredTile> tiles_;  // empty before findTiles
  bool hasEnd_ = false;            // the marker
  bool endsBehindTilePart_ = false;
};
