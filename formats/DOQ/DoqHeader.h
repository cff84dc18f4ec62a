/*
 * Gives typed access to the keyword records of a DOQ header. The getters are thin: they name a
 * Keyword and pass their arguments to readValues for numbers, to getText or getTexts for words, or
 * to countRecords. All of these go through getKeywordLines, which has the records read on first
 * use. For a repeated keyword a caller asks for the count first and then passes that many slots.
 * The stream is borrowed and must still be there at the first question.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/StringBuffer.h"
#include "formats/common/io/FormatStreamIo.h"

/// The keyword records at the start of a DOQ file, read at the first question. A getter
/// answers whether the first record of its keyword is there and holds all its values.
class DoqHeader {
 public:
  // Runs from 1 to 45 in step with msKeywordTable; Filler lies outside, as no row has it. The
  // names can differ from the file's: PrimaryDatum stands for HORIZONTAL_DATUM and Accuracy for
  // RMSE_XY.
  enum Keyword : std::int32_t {
    NoKeyword = 0,
    Begin,
    End,
    QuadrangleName,
    Quadrant,
    WestLongitude,
    EastLongitude,
    NorthLatitude,
    SouthLatitude,
    ProductionDate,
    RasterOrder,
    BandOrganization,
    BandContent,
    BitsPerPixel,
    SamplesAndLines,
    PrimaryDatum,
    CoordinateSystem,
    CoordinateZone,
    Units,
    Resolution,
    SecondaryDatum,
    PrimaryOrigin,
    SecondaryOrigin,
    Nation,
    State,
    PrimaryNWCorner,
    PrimaryNECorner,
    PrimarySECorner,
    PrimarySWCorner,
    SecondaryNWCorner,
    SecondaryNECorner,
    SecondarySECorner,
    SecondarySWCorner,
    Accuracy,
    ImageSource,
    SourceImageId,
    SourceImageDate,
    SourceDEMDate,
    Agency,
    Producer,
    ProductionSystem,
    Compression,
    StandardVersion,
    MetadataDate,
    DataFileSize,
    ByteCount,
    Filler = 47,
  };
  enum ValueKind : std::int32_t {
    NoValue = 0,
    IntegerValue,
    IntegerPairValue,
    RealValue,
    TextValue,
    DateValue,
    VersionValue,
    AngleValue,
    PointValue,
  };
  // Ties a spelling in the file to a Keyword. The text is matched against the beginning of a line,
  // and case counts.
  struct KeywordRow {
    std::string_view text;
    std::int32_t numValues;
    Keyword keyword;
    ValueKind kind;
  };
  // Public because keywordOf, a free function, walks it. The size must agree with the definition.
  static KeywordRow const msKeywordTable[45];

  struct ImageDate {
    std::int32_t year, month, day;
  };
  /// A set of bits.
  enum ImageBand : std::int32_t {
    NoBand = 0,
    BlackAndWhite = 1,
    Red = 2,
    Green = 4,
    Blue = 8,
    RedGreenBlue = Red | Green | Blue,
  };
  enum BandOrder : std::int32_t {
    NoBandOrder = 0,
    /// Or a single band.
    ByPixel = 1,
    ByLine = 2,
    BandSequential = 3,
  };

  /// The stream is open for reading, and stays the caller's.
  explicit DoqHeader(FormatStreamIo* stream) : stream_(stream) {}

  // Reads the header if need be, which dataOffset() doesn't, so call it first.
  bool isValid();
  /// Of the first sample; 0 before the first question, and without an end record.
  std::uint64_t dataOffset() const { return dataOffset_; }

  bool getImageBands(ImageBand& bands);
  bool getBandOrder(BandOrder& order);
  // The record has samples before lines, so columns are read first: SAMPLES_AND_LINES 6000 7000
  // gives 6000 columns and 7000 rows.
  bool getImageSize(int& rows, int& columns) {
    return readValues(SamplesAndLines, columns, rows);
  }
  bool getBitsPerPixel(int& value) { return readValues(BitsPerPixel, value); }
  bool getCoordinateZone(int& value) { return readValues(CoordinateZone, value); }
  bool getResolution(double& value) { return readValues(Resolution, value); }
  bool getAccuracy(double& value) { return readValues(Accuracy, value); }
  bool getStandardVersion(int& major, int& minor) {
    return readValues(StandardVersion, major, minor);
  }

  // The point getters read x, then y. If y is missing, x has already been changed although the
  // answer is false.
  bool getPrimaryOrigin(double& x, double& y) { return readValues(PrimaryOrigin, x, y); }
  bool getPrimaryNWCorner(double& x, double& y) {
    return readValues(PrimaryNWCorner, x, y);
  }
  bool getPrimaryNECorner(double& x, double& y) {
    return readValues(PrimaryNECorner, x, y);
  }
  bool getPrimarySECorner(double& x, double& y) {
    return readValues(PrimarySECorner, x, y);
  }
  bool getPrimarySWCorner(double& x, double& y) {
    return readValues(PrimarySWCorner, x, y);
  }
  bool getSecondaryOrigin(double& x, double& y) {
    return readValues(SecondaryOrigin, x, y);
  }
  bool getSecondaryNWCorner(double& x, double& y) {
    return readValues(SecondaryNWCorner, x, y);
  }
  bool getSecondaryNECorner(double& x, double& y) {
    return readValues(SecondaryNECorner, x, y);
  }
  bool getSecondarySECorner(double& x, double& y) {
    return readValues(SecondarySECorner, x, y);
  }
  bool getSecondarySWCorner(double& x, double& y) {
    return readValues(SecondarySWCorner, x, y);
  }

  // The angle getters read an int, an unsigned int and a double in turn, so the sign belongs to
  // the degrees: -77 30 15.5 gives degrees -77, minutes 30 and seconds 15.5.
  bool getNorthLatitude(int& degrees, unsigned int& minutes, double& seconds) {
    return readValues(NorthLatitude, degrees, minutes, seconds);
  }
  bool getSouthLatitude(int& degrees, unsigned int& minutes, double& seconds) {
    return readValues(SouthLatitude, degrees, minutes, seconds);
  }
  bool getEastLongitude(int& degrees, unsigned int& minutes, double& seconds) {
    return readValues(EastLongitude, degrees, minutes, seconds);
  }
  bool getWestLongitude(int& degrees, unsigned int& minutes, double& seconds) {
    return readValues(WestLongitude, degrees, minutes, seconds);
  }

  // Dates are read year first, and nothing here checks them against the calendar.
  bool getProductionDate(int& year, int& month, int& day) {
    return readValues(ProductionDate, year, month, day);
  }
  bool getSourceDEMDate(int& year, int& month, int& day) {
    return readValues(SourceDEMDate, year, month, day);
  }
  bool getMetadataDate(int& year, int& month, int& day) {
    return readValues(MetadataDate, year, month, day);
  }

  // A text is one word, or stands in double quotes. An empty one counts as missing.
  bool getQuadrangleName(Orvi::StringBuffer& text) {
    return getText(QuadrangleName, text);
  }
  bool getQuadrant(Orvi::StringBuffer& text) { return getText(Quadrant, text); }
  bool getImageSource(Orvi::StringBuffer& text) { return getText(ImageSource, text); }
  bool getAgency(Orvi::StringBuffer& text) { return getText(Agency, text); }
  bool getProducer(Orvi::StringBuffer& text) { return getText(Producer, text); }
  bool getProductionSystem(Orvi::StringBuffer& text) {
    return getText(ProductionSystem, text);
  }
  bool getPrimaryDatumName(Orvi::StringBuffer& text) {
    return getText(PrimaryDatum, text);
  }
  bool getSecondaryDatumName(Orvi::StringBuffer& text) {
    return getText(SecondaryDatum, text);
  }
  bool getCoordinateSystem(Orvi::StringBuffer& text) {
    return getText(CoordinateSystem, text);
  }
  bool getResolutionUnits(Orvi::StringBuffer& text) { return getText(Units, text); }

  // The number of records of a repeated keyword; false without any.
  bool getNumStates(int& count) { return countRecords(State, count); }
  // Counts records whatever their values, while getNations leaves out empty ones, so the two can
  // differ.
  bool getNumNations(int& count) { return countRecords(Nation, count); }
  bool getNumSourceImageIds(int& count) { return countRecords(SourceImageId, count); }
  bool getNumSourceImageDates(int& count) { return countRecords(SourceImageDate, count); }
  // Fill up to `count` slots, with new texts that are the caller's, and answer whether
  // the header has just so many values.
  bool getStates(Orvi::StringBuffer** texts, int count) {
    return getTexts(State, texts, count);
  }
  bool getNations(Orvi::StringBuffer** texts, int count) {
    return getTexts(Nation, texts, count);
  }
  bool getSourceImageId(Orvi::StringBuffer** texts, int count) {
    return getTexts(SourceImageId, texts, count);
  }
  // The slots hold the dates themselves, so unlike the texts above there is nothing to delete.
  bool getSourceImageDate(ImageDate* dates, int count);

 private:
  // One recognised record, from its keyword to its star, without the line end.
  struct Record {
    Keyword keyword;
    std::string text;
  };

  // Reads at the first call and gives the same list from then on. The list isn't changed after
  // that, so views into its texts stay good while the header lives.
  std::vector<Record> const& records();
  /// The texts of all records of that keyword.
  std::vector<std::string_view> getKeywordLines(Keyword keyword);
  std::optional<std::string_view> getKeywordLine(Keyword keyword);
  bool countRecords(Keyword keyword, int& count);
  // Leaves the text alone when the record is missing or its value is empty.
  bool getText(Keyword keyword, Orvi::StringBuffer& text);
  bool getTexts(Keyword keyword, Orvi::StringBuffer** texts, int count);

  // Reads from left to right and stops at the first value missing: arguments before it are already
  // overwritten, those after it untouched. The argument types choose the take overload, so they
  // decide how each value is parsed. A missing record is read as an empty line.
  template <typename... Numbers>
  bool readValues(Keyword keyword, Numbers&... numbers) {
    std::string_view values = valuesOf(getKeywordLine(keyword).value_or(""));
    return (take(values, numbers) && ...);
  }
  static std::string_view valuesOf(std::string_view line);
  static bool take(std::string_view& values, int& number);
  static bool take(std::string_view& values, unsigned int& number);
  static bool take(std::string_view& values, double& number);

  // Used by records() alone; a null stream gives a header without records.
  FormatStreamIo* stream_;
  // Set where the end record is met and nowhere else.
  std::uint64_t dataOffset_ = 0;
  // Unset means not read yet; an empty list means read, with nothing recognised.
  std::optional<std::vector<Record>> records_;  // those with a keyword
};
