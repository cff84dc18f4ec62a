#pragma once

#include <cstdint>
#include <vector>

/// Which frames the directories of a file give, in file order.
class TiffFrameTable {
 public:
  struct Place {
    int frame;
    int directory;  // among those with frames
    std::uint64_t directoryOffset;
    int sample;
  };

  /// False when an int couldn't count the frames any more.
  bool add(std::uint64_t directoryOffset, int numFrames);
  int numFrames() const { return numFrames_; }
  /// Of a frame that there is.
  Place placeOf(int frame) const;

 private:
  struct Directory {
    std::uint64_t offset;  // in the file
    int firstFrame;
  };

  std::vector<Directory> directories_;
  int numFrames_ = 0;
};
