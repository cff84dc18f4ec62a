/*
 * Finds a frame's directory and sample by a binary search over the first frames that add stores.
 */
#include "formats/TIFF/TiffFrameTable.h"

#include <algorithm>
#include <limits>

bool TiffFrameTable::add(std::uint64_t directoryOffset, int numFrames) {
  if (numFrames > std::numeric_limits<int>::max() - numFrames_) return false;
  directories_.push_back({directoryOffset, numFrames_});
  numFrames_ += numFrames;
  return true;
}

TiffFrameTable::Place TiffFrameTable::placeOf(int frame) const {
  // With first frames 0, 1 and 4, frame 3 steps back from 4 to 1: sample 2.
  auto const directory =
      std::ranges::upper_bound(directories_, frame, {}, &Directory::firstFrame) - 1;
  return {frame, static_cast<int>(directory - directories_.begin()), directory->offset,
          frame - directory->firstFrame};
}
