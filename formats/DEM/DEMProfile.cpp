/*
 * Turns the text of a B record into float elevations and back. Both constructors go through
 * read(), which takes the nine leading numbers by layOut(), checks the counts, and lets
 * readElevations() walk the six-character fields over as many records as needed.
 * appendElevations() scales these by the header's vertical resolution and adds the local datum.
 * writeToFile() uses the same layOut() and reverses the scaling with storedValue() and putValue().
 * The header belongs to the parent data set, which must outlive the profile.
 */
#include "formats/DEM/DEMProfile.h"

#include <algorithm>
#include <climits>
#include <new>

#include "formats/common/CodecSupport.h"
#include "formats/DEM/DEMDataSet.h"
#include "formats/DEM/DEMFields.h"
#include "formats/DEM/DEMRecordReader.h"

namespace {

constexpr std::size_t fieldWidth = 6;
// The nine numbers come before it: four of 6 characters and five of 24 make 144. That leaves the
// first record (1020 - 144) / 6 = 146 elevations, and each later one 170.
constexpr std::size_t firstValueAt = 144;
constexpr std::size_t valuesEnd = 1020;  // of each record
// Both this and the next value are read as voids, but only this one is written.
constexpr int storedVoid = -32767;
constexpr int otherStoredVoid = -9999;

// Looking at the last character first settles right-aligned numbers without a search. An empty
// field counts as blank.
bool isBlank(std::string_view field) {
  return field.empty() ||
         (field.back() == ' ' && field.find_first_not_of(' ') == field.npos);
}

/// The value of a whole field. Nearly all are right-aligned, which needs no branches.
int valueOf(char const* field) {
  int value = 0;
  // For "  -123" digits is 000111, blanks 110000 and signs 001000.
  unsigned digits = 0, blanks = 0, signs = 0;  // a bit a place, the last one lowest
  for (std::size_t i = 0; i < fieldWidth; ++i) {
    // Characters below '0' wrap round to large values, so one comparison with 10 finds the digits.
    auto const digit = static_cast<unsigned char>(field[i] - '0');
    value = value * 10 + (digit < 10 ? digit : 0);
    digits = digits * 2 + (digit < 10);
    blanks = blanks * 2 + (field[i] == ' ');
    signs = signs * 2 + (field[i] == '-');
  }
  // Three conditions: each place is a digit, blank or minus; the digits form one run at the right
  // end; a minus stands only directly before that run. In the example 000111 + 1 is 001000, just
  // the place of the sign. A field like "12    " fails the second and goes the slow way.
  bool const isUsual = (digits | blanks | signs) == (1 << fieldWidth) - 1 &&
                       (digits & (digits + 1)) == 0 && (signs & ~(digits + 1)) == 0;
  if (!isUsual) return CodecSupport::intOf({field, fieldWidth});
  return signs ? -value : value;
}

/// Into a blank field. False when it doesn't fit.
bool putValue(char* field, int value) {
  // Six places hold six digits, or a minus and five. This also turns away the INT_MAX that
  // storedValue() gives when there is no number, and keeps abs() from overflowing.
  if (value < -99999 || value > 999999) return false;
  char* place = field + fieldWidth;
  auto rest = static_cast<unsigned int>(std::abs(value));
  // Filled from the right, so the blanks on the left remain. The digit is written before the test,
  // so that 0 gives "0".
  do *--place = static_cast<char>('0' + rest % 10);
  while ((rest /= 10) > 0);
  if (value < 0) *--place = '-';
  return true;
}

}  // namespace

// One list of positions serves both ways: Self is const when writing and not when reading, and
// Fields is the Reader or the Writer.
template <typename Self, typename Fields>
void DEMProfile::layOut(Self& self, Fields& fields) {
  fields.integer(0, 6, self.rowId_);
  fields.integer(6, 6, self.colId_);
  fields.integer(12, 6, self.numRows_);
  fields.integer(18, 6, self.numCols_);
  DEMFields::wideReal(fields, 24, self.firstCoord_.x);
  DEMFields::wideReal(fields, 48, self.firstCoord_.y);
  DEMFields::wideReal(fields, 72, self.localDatum_);
  DEMFields::wideReal(fields, 96, self.minElevation_);
  DEMFields::wideReal(fields, 120, self.maxElevation_);
}

DEMProfile::DEMProfile(Orvi::SeekableDataStreamInterface* stream,
                       DEMDataSet const& parent)
    : parent_(&parent) {
  // Seeking by nothing tells the current position. Without a stream, or when the seek fails, the
  // profile stays invalid.
  int const position = stream ? stream->seek(0, stream->FromCurrent) : -1;
  if (position < 0) return;
  DEMRecordReader records(*stream, position, 8 * DEMFileIO::recordSize);
  isValid_ = read(records, true);
  // The reader fetches whole blocks and so has moved the stream past this profile.
  CodecSupport::seekTo(*stream, records.position());
}

DEMProfile::DEMProfile(DEMRecordReader& records, DEMDataSet const& parent,
                       bool keepsElevations)
    : parent_(&parent) {
  isValid_ = read(records, keepsElevations);
}

bool DEMProfile::read(DEMRecordReader& records, bool keepsElevations) {
  std::string_view const record = records.next();
  if (!parent_->header()) return false;
  DEMFields::Reader fields(record);
  layOut(*this, fields);
  // Each elevation takes six characters, so a file of 6000 bytes can't have more than 1000. The
  // limit keeps damaged counts from reserving huge memory, and INT_MAX keeps numPoints() from
  // overflowing.
  std::int64_t const room =
      std::min<std::int64_t>(records.fileSize() / std::int64_t{fieldWidth}, INT_MAX);
  if (numRows_ < 1 || numCols_ < 1 || std::int64_t{numRows_} * numCols_ > room) {
    numRows_ = numCols_ = 0;
    return false;
  }
  // Some files give the nine numbers a record of their own.
  std::string_view line = record.substr(0, valuesEnd);
  line.remove_prefix(std::min(firstValueAt, line.size()));
  // A blank first field here means that the elevations start in the next record. Left in place, it
  // would look to readElevations() like a profile that ends early.
  if (isBlank(line.substr(0, fieldWidth))) line = {};
  try {
    if (keepsElevations) elevations_.reserve(numPoints());
    bool const isWhole = readElevations(records, line, keepsElevations);
    elevations_.shrink_to_fit();
    return isWhole;
  } catch (std::bad_alloc const&) {
    return false;
  }
}

/// `line` is what the first record has of them.
bool DEMProfile::readElevations(DEMRecordReader& records, std::string_view line,
                                bool keepsThem) {
  // Counts the fields still to come: 400 points take 146 from the first record, then 170, then 84.
  for (std::size_t missing = numPoints();;) {
    line = line.substr(0, missing * fieldWidth);
    std::size_t used = 0;
    while (used + fieldWidth <= line.size() && !isBlank({&line[used], fieldWidth}))
      used += fieldWidth;
    // A whole blank field ends the profile, which still counts as read; getElev() gives the void
    // value for the rest.
    bool const endsEarly = used + fieldWidth <= line.size();
    if (!endsEarly && !isBlank(line.substr(used))) {
      // A line may end before its last field does, but the file may have lost digits.
      if (records.isAtEnd()) return false;
      used = line.size();
    }
    if (keepsThem) appendElevations(line.substr(0, used));
    // Rounds up to count a shortened last field: 15 characters are three fields.
    missing -= (used + fieldWidth - 1) / fieldWidth;
    if (missing == 0 || endsEarly) return true;
    line = records.next().substr(0, valuesEnd);
    // Only the end of the file gives an empty record, so elevations are missing.
    if (line.empty()) return false;
  }
}

void DEMProfile::appendElevations(std::string_view fields) {
  // With a step of 0.5 and a datum of 10, a stored 250 becomes 135. Voids are recognised before
  // scaling, so neither step nor datum changes them.
  auto const elevationOf = [step = header().zResolution(),
                            datum = localDatum_](int stored) {
    return stored == storedVoid || stored == otherStoredVoid
               ? voidElevValue()
               : static_cast<float>(stored) * step + datum;
  };
  std::size_t const whole = fields.size() / fieldWidth;
  elevations_.resize(elevations_.size() + whole);
  std::span<float> const added = std::span(elevations_).last(whole);
  for (std::size_t i = 0; i < whole; ++i)
    added[i] = elevationOf(valueOf(&fields[i * fieldWidth]));
  // valueOf() reads six characters whatever the view's length, so a short last field needs
  // intOf().
  if (fields.size() % fieldWidth != 0)
    elevations_.push_back(
        elevationOf(CodecSupport::intOf(fields.substr(whole * fieldWidth))));
}

bool DEMProfile::writeToFile(Orvi::SeekableDataStreamInterface* stream) const {
  if (!stream || !isValid_) return false;
  DEMFields::Writer fields;
  layOut(*this, fields);
  float const step = header().zResolution();
  std::size_t at = firstValueAt;
  for (int i = 0, count = numPoints(); i < count; ++i, at += fieldWidth) {
    // Tested before a value is placed, not after, so a record filled exactly by the last point
    // isn't followed by an empty one.
    if (at == valuesEnd) {
      if (!fields.writeTo(stream)) return false;
      std::ranges::fill(fields.record, ' ');
      at = 0;
    }
    float const elevation = getElev(i);
    if (!putValue(&fields.record[at],
                  isVoidValue(elevation) ? storedVoid : storedValue(elevation, step)))
      return false;
  }
  return fields.writeTo(stream);
}

int DEMProfile::storedValue(float elevation, float step) const {
  if (elevation == localDatum_) return 0;  // whatever the step
  double const steps = (double{elevation} - localDatum_) / step;
  // Rounds halves away from zero: 6.6 steps become 7 and -6.8 become -7. NaN and infinities fail
  // the comparison and give INT_MAX.
  return std::abs(steps) < INT_MAX - 1
             ? static_cast<int>(steps + std::copysign(0.5, steps))
             : INT_MAX;
}

// Leaves the row and column counts alone, so numPoints() doesn't follow from `count`.
bool DEMProfile::AllocateElevations(int count) {
  if (count < 1) return false;
  try {
    elevations_.assign(count, voidElevValue());
    return true;
  } catch (std::bad_alloc const&) {
    return false;
  }
}

DEMHeader const& DEMProfile::header() const { return *parent_->header(); }

void DEMProfile::getCoord(int index, double& x, double& y) const {
  DEMXYCoord const position = getCoord(index);
  x = position.x;
  y = position.y;
}

DEMXYCoord DEMProfile::getCoord(int index) const {
  if (index < 0 || index >= numPoints()) return {voidValueDouble(), voidValueDouble()};
  return {firstCoord_.x + index * header().deltaX(),
          firstCoord_.y + index * header().deltaY()};
}

void DEMProfile::getXYZ(int index, double& x, double& y, float& z) const {
  getCoord(index, x, y);
  z = getElev(index);
}

void DEMProfile::setVoid(float value) {
  if (std::isfinite(value)) voidValue_ = value;
}

bool DEMProfile::reset() {
  cursor_ = 0;
  currentElev_ = getElev(-1);
  return true;
}

bool DEMProfile::nextPoint() { return isValid_ && advance(); }

// cursor_ is the index of the next point, one past the current one.
bool DEMProfile::advance() {
  if (cursor_ >= numPoints()) return false;
  currentElev_ = getElev(cursor_++);
  return true;
}

bool DEMProfile::isVoid() const {
  return currentElev_ == voidElevValue() || !std::isfinite(currentElev_);
}

// Already true while the last point is the current one, so a loop that must see it should go by
// the result of nextPoint().
bool DEMProfile::atEnd() const {
  return !isValid_ || cursor_ == 0 || cursor_ >= numPoints();
}
