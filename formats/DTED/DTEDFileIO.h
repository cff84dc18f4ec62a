#pragma once

#include "formats/common/io/FormatStreamIo.h"
#include "formats/DTED/DTEDValues.h"

/// The records of a DTED file and their fields. Operations on fields do nothing for a
/// null pointer or a width below 1; what is no number reads as 0.
class DTEDFileIO {
 public:
  static constexpr int uhlBytes = 80;
  static constexpr int dsiBytes = 648;
  static constexpr int accBytes = 2700;

  // Each reads the next record, and answers whether it is whole and of its kind.
  /// Labels of a tape before it are passed.
  static bool getUHLRecord(FormatStreamIo* stream, char* buffer);
  static bool getDSIRecord(FormatStreamIo* stream, char* buffer);
  static bool getACCRecord(FormatStreamIo* stream, char* buffer);
  static bool getProfile(FormatStreamIo* stream, unsigned char* buffer,
                         unsigned long size);

  /// The width tells the form: DDMMSSH, DDDMMSSH, DDMMSS.SH or DDDMMSS.SH.
  static void getCoord(char const* field, int width, DTEDGeoCoord& out);
  static void getInt(char const* field, int width, int& out);
  static void getDouble(char const* field, int width, double& out);
  static void getFloat(char const* field, int width, float& out);
  static void getChar(char const* field, char& out);
  /// YYMM.
  static void getDate(char const* field, int width, DTEDDate& out);
  /// `text` gets a terminator after its width.
  static void getString(char const* field, int width, char* text, bool trim);
  static char* copyBuffer(char* to, char const* from, int count);
  /// False, and `out` as it was, when the field isn't numeric.
  static bool getCheckedInt(char const* field, int width, int& out);
  static bool isFieldNumeric(char const* field, unsigned long width);
  static bool isFieldBlank(char const* field, unsigned long width);
  static bool isFloatChar(char c);

  static bool isFileExist(wchar_t const* path);
};
