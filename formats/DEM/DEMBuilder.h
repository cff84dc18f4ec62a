#pragma once

#include "formats/DEM/DEMDataSet.h"
#include "formats/DEM/DEMHeaderBuilder.h"

class DEMBuilder;

/// A profile being filled. Its points begin as voids.
class DEMProfileBuilder : public DEMProfile {
 public:
  /// Columns count from 1.
  DEMProfileBuilder(DEMBuilder const& owner, int column, int numPoints);

  void setFirstCoord(double x, double y);
  bool hasFirstCoord() const { return hasFirstCoord_; }
  /// Without one, `finalize` chooses it.
  void setLocalDatum(float datum);
  void setElev(int index, float elevation) {
    if (index >= 0 && index < std::ssize(elevations_)) elevations_[index] = elevation;
  }
  /// Of the point that `nextPointBuilder` reached.
  void setElev(float elevation) { setElev(cursor_ - 1, elevation); }
  bool nextPointBuilder() { return advance(); }

  /// Works out range, voids and datum, and makes it valid. False without a first point,
  /// or when the elevations span more steps than their fields hold.
  bool finalize();
  int voidCount() const { return voidCount_; }

 private:
  void findRange();
  void chooseDatum(float step);

  bool hasFirstCoord_ = false;
  bool hasLocalDatum_ = false;
  int voidCount_ = 0;
};

/// A DEM put together in memory, to be written once `finalize` answered true.
class DEMBuilder : public DEMDataSet {
 public:
  /// Of profiles, and of the points of each: their fields have six digits.
  static constexpr int largestCount = 999999;

  explicit DEMBuilder(int numProfiles);

  /// The range of a DEM of nothing but voids. NaN and infinities are ignored.
  void setVoid(float value);
  DEMHeaderBuilder* headerBuilder();

  bool hasProfileBuilder(int index) const;
  /// Makes a new one in place of any that was there; with -1 points, answers that one.
  DEMProfileBuilder* getProfileBuilder(int index, int numPoints);
  /// The same at the cursor, which moves on. False after the last.
  bool nextProfileBuilder(int numPoints);
  DEMProfileBuilder* currentProfileBuilder() {
    return getProfileBuilder(cursor_ - 1, -1);
  }

  /// Completes profiles and header. False when one of them lacks something.
  bool finalize();

 private:
  float voidValue_ = DEMProfile::voidElevValue();
};
