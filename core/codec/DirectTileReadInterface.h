#pragma once

namespace Orvi {

/// Second base of frames whose stored square tiles can be read one by one.
class DirectTileReadInterface {
 public:
  DirectTileReadInterface() = default;
  virtual ~DirectTileReadInterface() = default;

  /// The edge of the tiles delivered when tiles of `wantedEdge` are asked for.
  virtual int getTileSize(int wantedEdge) = 0;
  /// Fills `pixels` with one whole tile. Several threads can ask at once.
  virtual bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                           unsigned char* pixels) = 0;
};

}  // namespace Orvi
