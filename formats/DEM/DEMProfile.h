#pragma once

#include <cmath>
#include <limits>
#include <span>
#include <string>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/geo/DEMXYCoord.h"

class DEMDataSet;
class DEMHeader;
class DEMRecordReader;

/// A B record: one column of elevations, from south to north.
class DEMProfile {
 public:
  static constexpr float voidElevValue() { return std::numeric_limits<float>::max(); }
  /// Stands for a position that there isn't.
  static constexpr double voidValueDouble() { return std::numeric_limits<double>::max(); }

  /// Empty, and not valid.
  explicit DEMProfile(DEMDataSet const& parent) : parent_(&parent) {}
  /// Reads from the stream's position, and leaves it at the next record.
  DEMProfile(Orvi::SeekableDataStreamInterface* stream, DEMDataSet const& parent);
  /// Without `keepsElevations` they are only passed, which is much faster.
  DEMProfile(DEMRecordReader& records, DEMDataSet const& parent, bool keepsElevations);
  virtual ~DEMProfile() = default;

  /// All void. False without memory for them.
  bool AllocateElevations(int count);

  bool isValid() const { return isValid_; }
  DEMDataSet const& parent() const { return *parent_; }
  int rowId() const { return rowId_; }
  int colId() const { return colId_; }
  int numRows() const { return numRows_; }
  int numCols() const { return numCols_; }
  int numPoints() const { return numRows_ * numCols_; }
  float localDatum() const { return localDatum_; }
  float minElevation() const { return minElevation_; }
  float maxElevation() const { return maxElevation_; }
  DEMXYCoord const& firstCoord() const { return firstCoord_; }

  // Points that there aren't have no position and are void.
  void getCoord(int index, double& x, double& y) const;
  DEMXYCoord getCoord(int index) const;
  float getElev(int index) const {
    return index >= 0 && index < std::ssize(elevations_) ? elevations_[index]
                                                         : voidValue_;
  }
  void getXYZ(int index, double& x, double& y, float& z) const;
  bool isVoid(int index) const { return isVoidValue(getElev(index)); }
  /// From the first point on; a profile that ended early has fewer than points.
  std::span<float const> elevations() const { return elevations_; }
  /// Another value that marks voids. NaN and infinities always do.
  void setVoid(float value);

  // The cursor begins before the first point.
  bool reset();
  bool nextPoint();
  float currentElev() const { return currentElev_; }
  /// Whatever `setVoid` was told.
  bool isVoid() const;
  /// Also before the first point.
  bool atEnd() const;

  /// False too for an elevation that no field holds.
  bool writeToFile(Orvi::SeekableDataStreamInterface* stream) const;
  std::string listing(bool withElevations) const;

 protected:
  DEMHeader const& header() const;
  bool isVoidValue(float elevation) const {
    return elevation == voidValue_ || !std::isfinite(elevation);
  }
  /// The nearest number of steps above the local datum; the largest int when there is
  /// none.
  int storedValue(float elevation, float step) const;
  bool advance();

  DEMDataSet const* parent_;
  int cursor_ = 0;
  int rowId_ = 0;
  int colId_ = 0;
  int numRows_ = 0;
  int numCols_ = 0;
  DEMXYCoord firstCoord_;
  float localDatum_ = 0;
  float minElevation_ = 0;
  float maxElevation_ = 0;
  std::vector<float> elevations_;
  float currentElev_ = voidElevValue();
  float voidValue_ = voidElevValue();
  bool isValid_ = false;

 private:
  template <typename Self, typename Fields>
  static void layOut(Self& self, Fields& fields);
  bool read(DEMRecordReader& records, bool keepsElevations);
  bool readElevations(DEMRecordReader& records, std::string_view line, bool keepsThem);
  void appendElevations(std::string_view fields);
};
