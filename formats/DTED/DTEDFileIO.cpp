#include "formats/DTED/DTEDFileIO.h"

#include <unistd.h>

#include <algorithm>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"
#include "formats/common/text/FixedFields.h"

using FixedFields::view;

namespace {

bool readRecord(FormatStreamIo* stream, char* buffer, int bytes) {
  return DTEDFileIO::getProfile(stream, reinterpret_cast<unsigned char*>(buffer), bytes);
}

bool isNamed(char const* record, char const* name) {
  return CodecSupport::equalsIgnoringCase({record, 3}, name);
}

}  // namespace

bool DTEDFileIO::getUHLRecord(FormatStreamIo* stream, char* buffer) {
  while (readRecord(stream, buffer, uhlBytes))
    if (!isNamed(buffer, "VOL") && !isNamed(buffer, "HDR")) return isNamed(buffer, "UHL");
  return false;
}

bool DTEDFileIO::getDSIRecord(FormatStreamIo* stream, char* buffer) {
  return readRecord(stream, buffer, dsiBytes) && isNamed(buffer, "DSI");
}

bool DTEDFileIO::getACCRecord(FormatStreamIo* stream, char* buffer) {
  return readRecord(stream, buffer, accBytes) && isNamed(buffer, "ACC");
}

bool DTEDFileIO::getProfile(FormatStreamIo* stream, unsigned char* buffer,
                            unsigned long size) {
  return stream && buffer && CodecSupport::readExactly(*stream, {buffer, size});
}

void DTEDFileIO::getCoord(char const* field, int width, DTEDGeoCoord& out) {
  if (!field || width < 7 || width > 10) return;
  int const degreeDigits = width % 2 == 0 ? 3 : 2;
  getInt(field, degreeDigits, out.degrees);
  getInt(field + degreeDigits, 2, out.minutes);
  getDouble(field + degreeDigits + 2, width - degreeDigits - 3, out.seconds);
  // In the order of the enumeration; no such letter makes it 0.
  out.hemisphere = static_cast<DTEDGeoCoord::Hemisphere>(
      std::string_view("WENS").find(field[width - 1]) + 1);
}

void DTEDFileIO::getInt(char const* field, int width, int& out) {
  if (field && width > 0) out = CodecSupport::intOf(view(field, width));
}

void DTEDFileIO::getDouble(char const* field, int width, double& out) {
  if (field && width > 0) out = CodecSupport::doubleOf(view(field, width));
}

void DTEDFileIO::getFloat(char const* field, int width, float& out) {
  double value = out;
  getDouble(field, width, value);
  out = static_cast<float>(value);
}

void DTEDFileIO::getChar(char const* field, char& out) {
  if (field) out = *field;
}

void DTEDFileIO::getDate(char const* field, int width, DTEDDate& out) {
  if (!field || width != 4) return;
  getInt(field, 2, out.year);
  getInt(field + 2, 2, out.month);
}

void DTEDFileIO::getString(char const* field, int width, char* text, bool trim) {
  FixedFields::copyText(text, field, width, trim);
}

char* DTEDFileIO::copyBuffer(char* to, char const* from, int count) {
  return FixedFields::copyText(to, from, count);
}

bool DTEDFileIO::getCheckedInt(char const* field, int width, int& out) {
  if (width < 1 || !isFieldNumeric(field, width)) return false;
  getInt(field, width, out);
  return true;
}

bool DTEDFileIO::isFieldNumeric(char const* field, unsigned long width) {
  std::string_view text = view(field, width);
  if (text.starts_with('+') || text.starts_with('-')) text.remove_prefix(1);
  return std::ranges::any_of(text, FixedFields::isDigit) &&
         std::ranges::count(text, '.') <= 1 && std::ranges::all_of(text, [](char c) {
           return FixedFields::isDigit(c) || FixedFields::isSpace(c) || c == '.';
         });
}

bool DTEDFileIO::isFieldBlank(char const* field, unsigned long width) {
  return FixedFields::isBlank(view(field, width));
}

bool DTEDFileIO::isFloatChar(char c) { return FixedFields::isFloatChar(c); }

bool DTEDFileIO::isFileExist(wchar_t const* path) {
  return path && ::access(Orvi::StringBuffer(path).toUtf8().c_str(), F_OK) == 0;
}
