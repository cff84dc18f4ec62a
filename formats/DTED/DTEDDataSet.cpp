#include "formats/DTED/DTEDDataSet.h"

#include <limits>

#include "formats/common/CodecSupport.h"
#include "formats/DTED/DTEDFileIO.h"

using CodecSupport::loadBig;

namespace {

constexpr int recordHeadBytes = 8;
constexpr int checksumBytes = 4;

}  // namespace

DTEDProfile::DTEDProfile(FormatStreamIo* stream, DTEDDataSet const& parent)
    : parent_(parent) {
  if (!stream || !parent.isValid()) return;
  numPoints_ = parent.header()->numRows();
  std::vector<std::uint8_t> record(recordHeadBytes + 2 * numPoints_ + checksumBytes);
  if (!DTEDFileIO::getProfile(stream, record.data(), record.size())) return;
  blockCount_ = static_cast<int>(loadBig<std::uint32_t>(&record[0]) & 0xFFFFFF);
  longitudeCount_ = loadBig<std::uint16_t>(&record[4]);
  latitudeCount_ = loadBig<std::uint16_t>(&record[6]);
  elevations_.resize(numPoints_);
  std::uint8_t const* next = &record[recordHeadBytes];
  for (std::int16_t& elevation : elevations_) {
    // Sign and magnitude, not two's complement.
    int const magnitude = loadBig<std::uint16_t>(next) & 0x7FFF;
    elevation = static_cast<std::int16_t>(*next & 0x80 ? -magnitude : magnitude);
    next += 2;
  }
}

std::int16_t DTEDProfile::getElev(int index) const {
  if (index < 0 || index >= std::ssize(elevations_)) return DTEDDataSet::voidElevValue();
  return elevations_[index];
}

bool DTEDProfile::isVoid(int index) const {
  return getElev(index) == DTEDDataSet::voidElevValue();
}

std::string DTEDProfile::listing(bool withElevations) const {
  if (!isValid()) return "DTED Profile is not valid";
  std::string text = "Profile" + std::to_string(blockCount_) +
                     " : (OriginX = " + std::to_string(longitudeCount_) +
                     ", OriginY = " + std::to_string(latitudeCount_) + ") \n";
  if (!withElevations) return text;
  text += "Elevations:\n";
  for (int i = 0; i < numPoints_; ++i)
    text += isVoid(i) ? "VOID (no data)  " : std::to_string(getElev(i)) + ' ';
  return text + '\n';
}

DTEDDataSet::DTEDDataSet(Orvi::FileSpecifier const& file) {
  auto stream = CodecSupport::openFile(file);
  auto header = std::make_unique<DTEDHeader>(stream.get());
  if (!header->isValid() || header->numRows() < 1 || header->numCols() < 1) return;
  stream_ = std::move(stream);
  header_ = std::move(header);
}

void DTEDDataSet::rasterSize(int& rows, int& columns) const {
  rows = header_ ? header_->numRows() : -1;
  columns = header_ ? header_->numCols() : -1;
}

void DTEDDataSet::rasterBounds(double& xMin, double& yMin, double& xMax,
                               double& yMax) const {
  xMin = yMin = xMax = yMax = std::numeric_limits<float>::max();
  if (!header_) return;
  xMin = header_->origin().x - 0.5 * header_->xResolution();
  yMin = header_->origin().y - 0.5 * header_->yResolution();
  xMax = xMin + header_->numCols() * header_->xResolution();
  yMax = yMin + header_->numRows() * header_->yResolution();
}

DTEDProfile const* DTEDDataSet::getProfile(int index) const {
  if (index < 0 || index >= numProfiles()) return nullptr;
  while (std::ssize(profiles_) <= index)
    profiles_.push_back(std::make_unique<DTEDProfile>(stream_.get(), *this));
  return profiles_[index].get();
}

bool DTEDDataSet::reset() {
  cursor_ = 0;
  return true;
}

bool DTEDDataSet::nextProfile() {
  if (!getProfile(cursor_)) return false;
  ++cursor_;
  return true;
}
