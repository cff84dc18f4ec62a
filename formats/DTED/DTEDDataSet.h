#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "formats/DTED/DTEDHeader.h"

class DTEDDataSet;

/// A data record: the elevations of one line of longitude, from south to north.
class DTEDProfile {
 public:
  /// Reads the stream's next record.
  DTEDProfile(FormatStreamIo* stream, DTEDDataSet const& parent);

  /// Whether the whole record came.
  bool isValid() const { return !elevations_.empty(); }
  DTEDDataSet const& parent() const { return parent_; }
  int numPoints() const { return numPoints_; }
  /// Void for a point that there isn't.
  std::int16_t getElev(int index) const;
  bool isVoid(int index) const;
  std::span<std::int16_t const> elevations() const { return elevations_; }
  std::string listing(bool withElevations) const;

 private:
  DTEDDataSet const& parent_;
  int blockCount_ = 0;
  int longitudeCount_ = 0;
  int latitudeCount_ = 0;
  int numPoints_ = 0;
  std::vector<std::int16_t> elevations_;
};

/// An open DTED file. Its header is read at once; profiles are read in their order when
/// they are first asked for, and kept. It serves one thread.
class DTEDDataSet {
 public:
  static constexpr int voidElevValue() { return -32767; }

  /// Not valid when the file can't be opened, has no such header or no points.
  explicit DTEDDataSet(Orvi::FileSpecifier const& file);

  bool isValid() const { return header_ != nullptr; }
  DTEDHeader const* header() const { return header_.get(); }
  int numProfiles() const { return header_ ? header_->numCols() : 0; }
  /// -1 when it isn't valid.
  void rasterSize(int& rows, int& columns) const;
  /// The outer edges in seconds of arc; the largest float when it isn't valid.
  void rasterBounds(double& xMin, double& yMin, double& xMax, double& yMax) const;
  /// Null when there is none; one that the file lacks is not valid.
  DTEDProfile const* getProfile(int index) const;

  // The cursor begins before the first profile.
  bool reset();
  bool nextProfile();
  DTEDProfile const* currentProfile() const { return getProfile(cursor_ - 1); }
  /// Also before the first profile.
  bool atEnd() const { return cursor_ == 0 || cursor_ >= numProfiles(); }

 private:
  std::unique_ptr<FormatStreamIo> stream_;  // after the profiles read
  std::unique_ptr<DTEDHeader> header_;
  mutable std::vector<std::unique_ptr<DTEDProfile>> profiles_;
  int cursor_ = 0;
};
