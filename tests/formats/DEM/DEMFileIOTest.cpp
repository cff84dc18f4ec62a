/*
 * Checks how DEMFileIO formats numbers into fixed-width fields and how it splits a stream into
 * records of 1024 characters.
 */
#include "formats/DEM/DEMFileIO.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "tests/support/MemoryStream.h"

namespace {

TEST(DEMFileIO, NumbersAreWrittenAsFortranDoes) {
  struct {
    double value;
    int decimals;
    char format;
    std::string field;
  } const cases[] = {
      {30, 15, 'D', "   0.300000000000000D+02"},
      {0, 15, 'D', "   0.000000000000000D+00"},
      {-0.05, 15, 'D', "  -0.500000000000000D-01"},
      {1.5e308, 15, 'D', "  0.150000000000000D+309"},
      {-30, 6, 'E', "-0.30000E+02"},
      {1234567, 6, 'E', "0.123457E+07"},
      {1e-120, 6, 'E', "0.10000E-119"},
      {30, 6, 'E', "*********"},
      {std::numeric_limits<double>::infinity(), 6, 'E', "************"},
      {59.99999, 4, 'F', "60.0000"},
      {-1.25, 2, 'F', "  -1.25"},
      {0.05, 2, 'F', "0.05"},
      {123.4, 2, 'F', "*****"},
  };
  for (auto const& [value, decimals, format, expected] : cases) {
    std::string field(expected.size(), '?');
    // The width is that of the expected text, so each case also fixes it. A number that needs more
    // room fills its field with asterisks, as 123.4 does in five characters with two decimals.
    DEMFileIO::PutDouble(field.data(), value, std::ssize(field), decimals, format);
    EXPECT_EQ(field, expected);
  }
  // Two fields of six and a final zero; -100000 has seven characters.
  char fields[13] = {};
  DEMFileIO::PutInt(fields, -32767, 6);
  DEMFileIO::PutInt(fields + 6, -100000, 6);
  EXPECT_STREQ(fields, "-32767******");
}

TEST(DEMFileIO, RecordsEndWithTheirLineOrAfter1024Characters) {
  for (std::string const end : {"\n", "\r", "\r\n"}) {
    std::string const records[] = {"short", std::string(1024, 'f'), " ",
                                   std::string(1023, 'l')};
    std::string file;
    // The blank record is followed by an empty line, which must not count as a record of its own.
    for (auto const& record : records) file += record + end + (record == " " ? end : "");
    testsupport::MemoryStream stream({file.begin(), file.end()});
    stream.inPiecesOf(300).open(stream.Read);
    auto const padded = [](std::string text) {
      return text.append(1024 - text.size(), ' ');
    };
    std::string read(1024, '?');
    for (auto const& record : records) {
      // Looking up the last record must not move the stream: the next call still reads the records
      // in turn.
      ASSERT_TRUE(DEMFileIO::GetLastDEMRecord(&stream, read.data(), 1024));
      EXPECT_EQ(read, padded(records[3]));
      ASSERT_TRUE(DEMFileIO::GetDEMRecord(&stream, read.data(), true, 1024));
      EXPECT_EQ(read, padded(record));
    }
  }
}

}  // namespace
