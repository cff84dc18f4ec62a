#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>

#include "formats/DEM/DEMFileIO.h"
#include "formats/DEM/DEMHeader.h"

/// A record's layout is told once, to one of these two: offset, width and the variable of
/// each field.
namespace DEMFields {

template <typename Value>
using Optional = DEMHeader::Optional<Value>;

/// Takes the values out of a record.
class Reader {
 public:
  /// What the text lacks of a record is blank.
  explicit Reader(std::string_view text) : record_(text) {
    record_.resize(DEMFileIO::recordSize, ' ');
  }

  bool isNumeric(int at, int width) {
    return DEMFileIO::IsFieldNumeric(&record_[at], width);
  }
  void integer(int at, int width, int& value) {
    DEMFileIO::GetInt(&record_[at], value, width);
  }
  void real(int at, int width, int, char, double& value) {
    DEMFileIO::GetDouble(&record_[at], value, width);
  }
  void real(int at, int width, int, char, float& value) {
    DEMFileIO::GetFloat(&record_[at], value, width);
  }
  void text(int at, char& value) { DEMFileIO::GetChar(&record_[at], value); }
  template <std::size_t size>
  void text(int at, char (&value)[size]) {
    DEMFileIO::GetString(&record_[at], value, size - 1, true);
  }
  /// Present when its code is 1.
  bool code(int at, bool& isPresent) {
    int code = 0;
    integer(at, 6, code);
    return isPresent = code == 1;
  }
  /// Whether to go on with optional fields, given whether the record has them.
  bool has(bool& isPresent, bool isInRecord) { return isPresent = isInRecord; }
  bool isBlank(int at, int width) { return DEMFileIO::IsFieldBlank(&record_[at], width); }

 private:
  std::string record_;
};

/// Puts them into a blank one.
class Writer {
 public:
  bool isNumeric(int, int) { return false; }
  void integer(int at, int width, int value) {
    DEMFileIO::PutInt(&record[at], value, width);
  }
  void real(int at, int width, int decimals, char format, double value) {
    DEMFileIO::PutDouble(&record[at], value, width, decimals, format);
  }
  void text(int at, char value) { DEMFileIO::PutChar(&record[at], value); }
  template <std::size_t size>
  void text(int at, char const (&value)[size]) {
    DEMFileIO::PutString(&record[at], value, size - 1);
  }
  /// The values after a code are written in any case.
  bool code(int at, bool isPresent) {
    integer(at, 6, isPresent);
    return true;
  }
  bool has(bool isPresent, bool) { return isPresent; }
  bool isBlank(int, int) { return true; }

  bool writeTo(DEMFileIO::Stream* stream) const {
    return DEMFileIO::PutDEMRecord(stream, record.data(), record.size());
  }

  std::string record = std::string(DEMFileIO::recordSize, ' ');
};

/// D24.15, as nearly all real numbers are.
template <typename Fields, typename Real>
void wideReal(Fields& fields, int at, Real& value) {
  fields.real(at, 24, 15, 'D', value);
}

template <typename Fields>
void optional(Fields& fields, int at, int width, Optional<int>& field) {
  if (fields.has(field.isPresent, fields.isNumeric(at, width)))
    fields.integer(at, width, field.value);
}

/// Numbers side by side that are present together.
template <typename Fields, std::size_t count>
void optional(Fields& fields, int at, std::array<int, count> const& widths,
              Optional<std::array<int, count>>& field) {
  bool areNumeric = true;
  for (int next = at; int const width : widths) {
    areNumeric = areNumeric && fields.isNumeric(next, width);
    next += width;
  }
  if (!fields.has(field.isPresent, areNumeric)) return;
  for (std::size_t i = 0; i < count; at += widths[i++])
    fields.integer(at, widths[i], field.value[i]);
}

template <typename Fields, typename Text>
void optionalText(Fields& fields, int at, int width, Optional<Text>& field) {
  if (fields.has(field.isPresent, !fields.isBlank(at, width)))
    fields.text(at, field.value);
}

}  // namespace DEMFields
