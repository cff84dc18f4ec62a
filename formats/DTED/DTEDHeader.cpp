/*
 * Parses the three leading records of a DTED file into a header object and prints them as text.
 * The constructor reads UHL, DSI and ACC in that order into one buffer, and the take functions
 * copy fixed-width fields out of it at byte offsets counted from the record's start. A failed read
 * ends the parsing at once, so isValid_ is set only after all three have arrived. listing() then
 * works from the stored values alone.
 */
#include "formats/DTED/DTEDHeader.h"

#include <cstddef>

#include "formats/common/CodecSupport.h"
#include "formats/DTED/DTEDFileIO.h"

using IO = DTEDFileIO;

namespace {

// The destination array sets the field's width: one element is held back for the terminator, so a
// char[6] takes five characters from the record.
template <std::size_t size>
void getText(char const* field, char (&text)[size]) {
  IO::getString(field, size - 1, text, false);
}

/// Stored in tenths of seconds.
double intervalAt(char const* field) { return CodecSupport::doubleOf({field, 4}) / 10; }

}  // namespace

DTEDHeader::DTEDHeader(FormatStreamIo* stream) {
  // The buffer serves all three records, so the fields of one must be taken before the next is
  // read.
  char record[IO::accBytes];
  if (!IO::getUHLRecord(stream, record)) return;
  takeUHL(record);
  // Failing here leaves the UHL values filled in but isValid_ false.
  if (!IO::getDSIRecord(stream, record)) return;
  takeIdentity(record);
  takeGeometry(record);
  if (!IO::getACCRecord(stream, record)) return;
  takeACC(record);
  isValid_ = true;
}

void DTEDHeader::takeUHL(char const* record) {
  IO::getCoord(record + 4, 8, uhl_.origin.lon);
  IO::getCoord(record + 12, 8, uhl_.origin.lat);
  // Four digits such as 0300 give 30 seconds of arc.
  uhl_.lonInterval = intervalAt(record + 20);
  uhl_.latInterval = intervalAt(record + 24);
  IO::getInt(record + 28, 4, uhl_.verticalAccuracy);
  getText(record + 32, uhl_.securityCode);
  IO::getInt(record + 47, 4, uhl_.numLonLines);
  IO::getInt(record + 51, 4, uhl_.numLatPoints);
  getText(record + 55, uhl_.multipleAccuracy);
}

void DTEDHeader::takeIdentity(char const* record) {
  getText(record + 3, dsi_.securityCode);
  getText(record + 59, dsi_.productLevel);
  getText(record + 87, dsi_.edition);
  getText(record + 89, dsi_.matchMergeVersion);
  IO::getDate(record + 90, 4, dsi_.maintenanceDate);
  IO::getDate(record + 94, 4, dsi_.matchMergeDate);
  getText(record + 98, dsi_.maintenanceCode);
  getText(record + 102, dsi_.producerCode);
  getText(record + 126, dsi_.productSpec);
  getText(record + 135, dsi_.amendmentNumber);
  getText(record + 136, dsi_.changeNumber);
  IO::getDate(record + 137, 4, dsi_.productSpecDate);
  getText(record + 141, dsi_.verticalDatum);
  getText(record + 144, dsi_.horizontalDatum);
  IO::getDate(record + 159, 4, dsi_.compilationDate);
}

void DTEDHeader::takeGeometry(char const* record) {
  IO::getCoord(record + 185, 9, dsi_.origin.lat);
  IO::getCoord(record + 194, 10, dsi_.origin.lon);
  // Each corner takes 15 characters, seven of latitude and eight of longitude, so the four
  // starting at 204 end at 264, where the angle begins.
  for (char const* field = record + 204; Position & corner : dsi_.corners) {
    IO::getCoord(field, 7, corner.lat);
    IO::getCoord(field + 7, 8, corner.lon);
    field += 15;
  }
  // Degrees, minutes and seconds are summed in seconds: 001, 30 and 00.0 give 3600 + 1800 + 0 =
  // 5400.
  dsi_.angle = CodecSupport::intOf({record + 264, 3}) * 3600 +
               CodecSupport::intOf({record + 267, 2}) * 60 +
               CodecSupport::doubleOf({record + 269, 4});
  dsi_.yResolution = intervalAt(record + 273);
  dsi_.xResolution = intervalAt(record + 277);
  IO::getInt(record + 281, 4, dsi_.numRows);
  IO::getInt(record + 285, 4, dsi_.numCols);
  IO::getInt(record + 289, 2, dsi_.dataCoverage);
  dsi_.isFullCell = dsi_.dataCoverage == 0;
}

void DTEDHeader::takeACC(char const* record) {
  // The fields lie at offsets 3, 7, 11 and 15. One that getCheckedInt() refuses stays empty, which
  // keeps a missing value apart from a real 0.
  for (int i = 0; i < 4; ++i)
    if (int metres = 0; IO::getCheckedInt(record + 3 + 4 * i, 4, metres))
      acc_.accuracies[i] = metres;
  IO::getInt(record + 55, 2, acc_.numSubRegions);
}

std::string DTEDHeader::listing() const {
  if (!isValid_) return "DTED Header is not valid";
  std::string text;
  auto const line = [&](char const* label, std::string const& value) {
    // The parentheses make a std::string first; label + " = " would add two pointers and not
    // compile.
    text += label + (" = " + value) + " \n";
  };
  auto const position = [&](char const* label, Position const& at) {
    line(label, '(' + at.lat.toString() + ", " + at.lon.toString() + ')');
  };
  // This is the UHL record's code; securityCode() gives the DSI record's.
  line("Security Code", uhl_.securityCode);
  line("Product Level", productLevel());
  line("Data Edition Number", dataEditNumber());
  line("Match/Merge Version", matchMergeVersion());
  line("Maintenance Date", maintenaceDate().toString());
  line("Match/Merge Date", matchMergeDate().toString());
  line("Maintanence Description Code", maintenanceDescCode());
  line("Producer Code", producerCode());
  line("Product Specification", productSpec());
  line("Amendment Number", amendmentNumber());
  line("Date of Product Specification", productSpecDate().toString());
  line("Vertical Datum", verticalDatum());
  line("Horizontal Datum", horizontalDatum());
  line("Compilation Date", compliationDate().toString());
  position("Origin of data", dsi_.origin);
  position("South-West", dsi_.corners[0]);
  position("North-West", dsi_.corners[1]);
  position("North-Eest", dsi_.corners[2]);
  position("South-Eest", dsi_.corners[3]);
  line("Rotation Angle", CodecSupport::formatFixed(angle(), 6));
  line("Longitude data interval", CodecSupport::formatFixed(xResolution(), 6));
  line("Latitude data interval", CodecSupport::formatFixed(yResolution(), 6));
  line("Number of Latitude lines", std::to_string(numRows()));
  line("Number of Longitude lines", std::to_string(numCols()));
  // i advances for each label even when its value is empty, so labels and accuracies stay in step
  // and an empty one is merely left out.
  for (int i = 0;
       char const* const label : {"Absolute Hori Accuracy", "Absolute Vert Accuracy",
                                  "Relative Hori Accuracy", "Relative Vert Accuracy"})
    if (auto const metres = acc_.accuracies[i++]) line(label, std::to_string(*metres));
  line("Number Of SubRegions", std::to_string(numOfSubRegions()));
  return text;
}
