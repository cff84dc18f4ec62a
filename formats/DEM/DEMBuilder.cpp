#include "formats/DEM/DEMBuilder.h"

#include <algorithm>

namespace {

// What a field of six characters holds, clear of both codes for a void.
constexpr int lowestStored = -9998;
constexpr int highestStored = 999999;

constexpr float infinity = std::numeric_limits<float>::infinity();

}  // namespace

DEMProfileBuilder::DEMProfileBuilder(DEMBuilder const& owner, int column, int numPoints)
    : DEMProfile(owner) {
  if (column < 1 || numPoints > DEMBuilder::largestCount ||
      !AllocateElevations(numPoints))
    return;
  rowId_ = 1;
  colId_ = column;
  numRows_ = numPoints;
  numCols_ = 1;
}

void DEMProfileBuilder::setFirstCoord(double x, double y) {
  if (x == voidValueDouble() || y == voidValueDouble()) return;
  firstCoord_ = {x, y};
  hasFirstCoord_ = true;
}

void DEMProfileBuilder::setLocalDatum(float datum) {
  if (datum == voidElevValue()) return;
  localDatum_ = datum;
  hasLocalDatum_ = true;
}

void DEMProfileBuilder::findRange() {
  float lowest = infinity, highest = -infinity;
  int voids = 0;
  for (float const elevation : elevations_) {
    if (isVoidValue(elevation)) {
      ++voids;
      continue;
    }
    lowest = std::min(lowest, elevation);
    highest = std::max(highest, elevation);
  }
  voidCount_ = voids;
  minElevation_ = voids < numPoints() ? lowest : voidValue_;
  maxElevation_ = voids < numPoints() ? highest : voidValue_;
}

/// 0 where that will do.
void DEMProfileBuilder::chooseDatum(float step) {
  localDatum_ = 0;
  if (voidCount_ == numPoints()) return;
  if (storedValue(maxElevation_, step) > highestStored)
    localDatum_ = maxElevation_ - highestStored * step;
  else if (storedValue(minElevation_, step) < lowestStored)
    localDatum_ = minElevation_ - lowestStored * step;
}

bool DEMProfileBuilder::finalize() {
  isValid_ = false;
  float const step = header().zResolution();
  if (elevations_.empty() || !hasFirstCoord_ || step == 0) return false;
  findRange();
  if (!hasLocalDatum_) chooseDatum(step);
  auto const fits = [&](float elevation) {
    int const stored = storedValue(elevation, step);
    return stored >= lowestStored && stored <= highestStored;
  };
  isValid_ = voidCount_ == numPoints() || (fits(minElevation_) && fits(maxElevation_));
  return isValid_;
}

DEMBuilder::DEMBuilder(int numProfiles) {
  header_ = std::make_unique<DEMHeaderBuilder>(numProfiles);
  if (numProfiles > 0 && numProfiles <= largestCount) profiles_.resize(numProfiles);
}

void DEMBuilder::setVoid(float value) {
  if (std::isfinite(value)) voidValue_ = value;
}

DEMHeaderBuilder* DEMBuilder::headerBuilder() {
  return static_cast<DEMHeaderBuilder*>(header_.get());
}

bool DEMBuilder::hasProfileBuilder(int index) const {
  return index >= 0 && index < std::ssize(profiles_) && profiles_[index];
}

DEMProfileBuilder* DEMBuilder::getProfileBuilder(int index, int numPoints) {
  if (index < 0 || index >= std::ssize(profiles_)) return nullptr;
  if (numPoints != -1)
    profiles_[index] = std::make_unique<DEMProfileBuilder>(*this, index + 1, numPoints);
  return static_cast<DEMProfileBuilder*>(profiles_[index].get());
}

bool DEMBuilder::nextProfileBuilder(int numPoints) {
  if (!getProfileBuilder(cursor_, numPoints)) return false;
  ++cursor_;
  return true;
}

bool DEMBuilder::finalize() {
  isValid_ = false;
  rasterRows_.reset();
  DEMHeaderBuilder& header = *headerBuilder();
  if (profiles_.empty() || !header.describesGrid()) return false;
  float lowest = infinity, highest = -infinity;
  double voids = 0, points = 0;
  for (int i = 0; i < numProfiles(); ++i) {
    DEMProfileBuilder* const profile = getProfileBuilder(i, -1);
    if (!profile || !profile->finalize()) return false;
    voids += profile->voidCount();
    points += profile->numPoints();
    if (profile->voidCount() == profile->numPoints() ||
        profile->minElevation() == voidValue_ || profile->maxElevation() == voidValue_)
      continue;
    lowest = std::min(lowest, profile->minElevation());
    highest = std::max(highest, profile->maxElevation());
  }
  if (lowest > highest) lowest = highest = voidValue_;
  header.setMinAndMaxElevation(lowest, highest);
  header.setPercentVoid(static_cast<int>(voids / points * 100 + 0.5));
  isValid_ = header.finalize();
  return isValid_;
}
