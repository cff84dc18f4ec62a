#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

/// The text itself, or "NONE" for a null pointer.
char const* NULLISNONE(char const* text);

/// The 16 records of text before the coded rows. What is malformed reads as 0 or empty.
class CalsHeader {
 public:
  enum CALS_TYPE : std::int32_t { Type1 = 1, OtherType = 2 };

  /// In the order of the file.
  enum Record : std::size_t {
    SourceDocument,
    DestinationDocument,
    TextFile,
    Figure,
    SourceGraphics,
    DocumentClass,
    RasterType,
    RasterOrientation,
    PixelCounts,
    Density,
    Notes,
  };
  static constexpr std::array<char const*, Notes + 1> keywords{
      "srcdocid:", "dstdocid:", "txtfilid:", "figid:",   "srcgph:", "doccls:",
      "rtype:",    "rorient:",  "rpelcnt:",  "rdensty:", "notes:"};

  static constexpr int recordBytes = 128;
  /// What the digits of the records can say. The setters cut longer numbers.
  static constexpr int mostPixels = 999999;
  static constexpr int highestDensity = 9999;

  CalsHeader();

  static constexpr int headerSize() { return 16 * recordBytes; }
  char* header() { return block_.data(); }
  char const* header() const { return block_.data(); }
  bool hasKeyword(Record record) const;

  /// A null text is "NONE"; one that is too long is cut.
  void setText(Record record, char const* text);
  void setSrcDocID(char const* text) { setText(SourceDocument, text); }
  void setDestDocID(char const* text) { setText(DestinationDocument, text); }
  void setTextFileID(char const* text) { setText(TextFile, text); }
  void setFigureID(char const* text) { setText(Figure, text); }
  void setSrcGraphFileName(char const* text) { setText(SourceGraphics, text); }
  void setDataFileLabel(char const* text) { setText(DocumentClass, text); }
  void setNotes(char const* text) { setText(Notes, text); }
  void setRasterType(CALS_TYPE type);
  /// In degrees counter-clockwise: pixels from the right, rows from the pixels.
  void setRasterOrientation(int pixelDirection, int rowDirection);
  void setRasterPixelCounts(int columns, int rows);
  void setRasterDensity(int density);

  /// `text` has room for a record, and is terminated.
  void getText(Record record, char* text) const;
  void getSrcDocID(char* text) const { getText(SourceDocument, text); }
  void getDestDocID(char* text) const { getText(DestinationDocument, text); }
  void getTextFileID(char* text) const { getText(TextFile, text); }
  void getFigureID(char* text) const { getText(Figure, text); }
  void getSrcGraphFileName(char* text) const { getText(SourceGraphics, text); }
  void getDataFileLabel(char* text) const { getText(DocumentClass, text); }
  void getNotes(char* text) const { getText(Notes, text); }
  void getRasterType(CALS_TYPE& type) const;
  /// The other way round than the setter.
  void getRasterOrientation(int& rowDirection, int& pixelDirection) const;
  void getRasterPixelCounts(int& columns, int& rows) const;
  void getRasterDensity(int& density) const;

  /// Fills the bytes of a record with "NONE" and blanks, without a terminator.
  static void setNone(char* area);

 private:
  std::string_view textOf(Record record) const;
  /// Empty when the record lacks `mark`.
  std::string_view behind(char mark, Record record) const;
  void setPair(Record record, int first, int second, std::size_t width);

  std::array<char, 16 * recordBytes> block_;
};
