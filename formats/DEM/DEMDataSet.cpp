#include "formats/DEM/DEMDataSet.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/OutputFile.h"

namespace {

/// Its nine numbers and one elevation.
constexpr int leastProfileBytes = 150;

}  // namespace

DEMDataSet::DEMDataSet(Orvi::FileSpecifier const& file) {
  auto stream = CodecSupport::openFile(file);
  auto header = std::make_unique<DEMHeader>(stream.get());
  if (!header->isValid()) return;
  stream_ = std::move(stream);
  header_ = std::move(header);
  profilesStart_ = stream_->seek64(0, FormatStreamIo::FromCurrent);
  records_.emplace(*stream_, profilesStart_);
  isValid_ = true;
}

bool DEMDataSet::hasRoomForProfiles() const {
  return !records_ || numProfiles() <= records_->fileSize() / leastProfileBytes;
}

DEMProfile const* DEMDataSet::getProfile(int index) const {
  if (!isValid_ || index < 0 || index >= numProfiles()) return nullptr;
  while (std::ssize(profiles_) <= index) {
    if (!hasRoomForProfiles()) return nullptr;
    profiles_.push_back(std::make_unique<DEMProfile>(*records_, *this, true));
  }
  return profiles_[index].get();
}

bool DEMDataSet::reset() const {
  cursor_ = 0;
  return true;
}

bool DEMDataSet::nextProfile() const {
  if (!getProfile(cursor_)) return false;
  ++cursor_;
  return true;
}

bool DEMDataSet::atEnd() const {
  return !isValid_ || cursor_ == 0 || cursor_ >= numProfiles();
}

std::vector<DEMDataSet::Extent> DEMDataSet::extents() const {
  std::vector<Extent> all;
  auto const add = [&](DEMProfile const& profile) {
    all.push_back({profile.firstCoord(), profile.numPoints()});
    return profile.isValid();
  };
  std::optional<DEMRecordReader> records;
  if (stream_) records.emplace(*stream_, profilesStart_);
  for (int i = 0; i < numProfiles(); ++i)
    if (!(records ? add(DEMProfile(*records, *this, false)) : add(*profiles_[i])))
      return {};
  return all;
}

std::optional<int> DEMDataSet::rasterOffset(double firstY) const {
  double const steps = std::round((firstY - origin_.y) / header_->yResolution());
  if (!(steps >= 0 && steps <= INT_MAX)) return std::nullopt;
  return static_cast<int>(steps);
}

int DEMDataSet::findRasterRows() const {
  if (!(header_->yResolution() > 0) || !hasRoomForProfiles()) return -1;
  std::vector<Extent> const all = extents();
  if (all.empty()) return -1;
  origin_ = all[0].first;
  for (Extent const& extent : all) origin_.y = std::min(origin_.y, extent.first.y);
  std::int64_t rows = 0;
  for (Extent const& extent : all) {
    auto const offset = rasterOffset(extent.first.y);
    if (!offset) return -1;
    rows = std::max(rows, std::int64_t{*offset} + extent.points);
  }
  // Profiles far apart can claim any number of voids between them.
  std::int64_t const bytes = stream_ ? stream_->size() : INT_MAX;
  return CodecSupport::canHold(bytes, rows, numProfiles()) ? static_cast<int>(rows) : -1;
}

void DEMDataSet::rasterSize(int& rows, int& cols) const {
  if (isValid_ && !rasterRows_) rasterRows_ = findRasterRows();
  rows = isValid_ ? *rasterRows_ : -1;
  cols = rows < 0 ? -1 : numProfiles();
}

void DEMDataSet::rasterBounds(double& xmin, double& ymin, double& xmax,
                              double& ymax) const {
  int rows, cols;
  rasterSize(rows, cols);
  xmin = ymin = xmax = ymax = DEMProfile::voidValueDouble();
  if (rows < 0) return;
  xmin = origin_.x;
  ymin = origin_.y;
  xmax = xmin + cols * header_->xResolution();
  ymax = ymin + rows * header_->yResolution();
}

bool DEMDataSet::writeToFile(Orvi::FileSpecifier const& file) const {
  CodecSupport::OutputFile output;
  return isValid_ && output.create(file) && writeToFile(&output.stream()) &&
         output.complete();
}

bool DEMDataSet::writeToFile(Orvi::SeekableDataStreamInterface* stream) const {
  if (!isValid_ || !header_->writeToFile(stream)) return false;
  for (int i = 0; i < numProfiles(); ++i) {
    DEMProfile const* const profile = getProfile(i);
    if (!profile || !profile->writeToFile(stream)) return false;
  }
  return header_->writeToFileTrailer(stream);
}
