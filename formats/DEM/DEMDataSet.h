#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "formats/common/io/FormatStreamIo.h"
#include "formats/DEM/DEMHeader.h"
#include "formats/DEM/DEMProfile.h"
#include "formats/DEM/DEMRecordReader.h"

/// A whole DEM file. Its header is read at once; profiles are read in their order when
/// they are first asked for, and kept. It serves one thread.
class DEMDataSet {
 public:
  /// Empty, and not valid.
  DEMDataSet() = default;
  /// Not valid when the file can't be opened or has no such header.
  explicit DEMDataSet(Orvi::FileSpecifier const& file);
  virtual ~DEMDataSet() = default;

  bool isValid() const { return isValid_; }
  /// Null when a file had none.
  DEMHeader const* header() const { return header_.get(); }
  int numProfiles() const { return header_ ? header_->numProfiles() : 0; }
  /// Null when there is none; one that couldn't be read is not valid.
  DEMProfile const* getProfile(int index) const;

  // The cursor begins before the first profile.
  bool reset() const;
  bool nextProfile() const;
  /// Null before the first. Its points are walked with its own cursor.
  DEMProfile* currentProfile() const {
    return getProfile(cursor_ - 1) ? profiles_[cursor_ - 1].get() : nullptr;
  }
  /// Also before the first profile.
  bool atEnd() const;

  /// Of the raster that holds all profiles side by side; -1 when there is none, as with a
  /// damaged profile. It walks the whole file, but keeps no elevations.
  void rasterSize(int& rows, int& cols) const;
  /// The minima are those of the points. All are the largest double without a raster.
  void rasterBounds(double& xmin, double& ymin, double& xmax, double& ymax) const;
  /// How many rows above the raster's lowest one a profile with this first y begins.
  std::optional<int> rasterOffset(double firstY) const;

  /// To a new file, which doesn't stay when that fails.
  bool writeToFile(Orvi::FileSpecifier const& file) const;
  bool writeToFile(Orvi::SeekableDataStreamInterface* stream) const;

 protected:
  std::unique_ptr<DEMHeader> header_;
  mutable std::vector<std::unique_ptr<DEMProfile>> profiles_;
  mutable int cursor_ = 0;
  mutable std::optional<int> rasterRows_;  // none before it is worked out
  bool isValid_ = false;

 private:
  struct Extent {
    DEMXYCoord first;
    int points;
  };
  bool hasRoomForProfiles() const;
  /// Of all profiles; none when one is damaged.
  std::vector<Extent> extents() const;
  int findRasterRows() const;

  std::unique_ptr<FormatStreamIo> stream_;  // null for one that is built in memory
  std::int64_t profilesStart_ = 0;
  mutable std::optional<DEMRecordReader> records_;  // after the profiles read
  mutable DEMXYCoord origin_;
};
