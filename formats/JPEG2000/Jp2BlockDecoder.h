#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "formats/JPEG2000/Jp2BlockStore.h"
#include "formats/JPEG2000/Jp2Boxes.h"
#include "formats/JPEG2000/Jp2CodeStream.h"

class Jp2TileDecoder;

/// Makes 8-bit bands of the components that OpenJPEG decodes.
class Jp2BlockDecoder {
 public:
  /// `isYcc`: the first three bands become red, green and blue.
  Jp2BlockDecoder(Jp2CodeStream const& codeStream,
                  std::vector<Jp2Boxes::Band> const& bands, bool isYcc,
                  Jp2Samples samples);

  void chooseBands(std::vector<int> wanted);
  /// With those that are made with them, ascending.
  std::vector<int> const& bands() const { return wantedBands_; }
  /// How many samples a pixel takes, decoded or kept.
  std::int64_t depth() const;

  /// Null when it can't be decoded. Several threads can call it at once, each with
  /// another decoder `kept` for the next part of the same tile. `threads` is what
  /// OpenJPEG takes.
  Jp2BlockStore::Block decode(Jp2BlockStore::Tile const& tile, Jp2Rect const& area,
                              int threads, std::unique_ptr<Jp2TileDecoder>& kept) const;

 private:
  Jp2CodeStream const& codeStream_;
  std::vector<Jp2Boxes::Band> const& bands_;
  bool const isYcc_;
  Jp2Samples const samples_;
  std::vector<int> wantedBands_;
  std::vector<int> components_;  // that are decoded for them, ascending
};
