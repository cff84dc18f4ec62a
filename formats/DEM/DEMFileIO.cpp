#include "formats/DEM/DEMFileIO.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/FixedFields.h"

using FixedFields::view;

namespace {

using Stream = DEMFileIO::Stream;

constexpr std::string_view lineEnds = "\r\n";
constexpr std::string_view pszMarkerLAT = "LAT::";
constexpr std::string_view pszMarkerLON = "LONG::";
constexpr std::string_view pszMarkerSDTS1 = "(SDTS";
constexpr std::string_view pszMarkerSDTS2 = "SDTS";

void putRightAligned(char* field, std::string_view text, int width) {
  if (!field || width < 1) return;
  bool const fits = !text.empty() && std::ssize(text) <= width;
  std::fill_n(field, width, fits ? ' ' : '*');
  if (fits) std::ranges::copy(text, field + width - text.size());
}

/// Empty for what has no digits.
std::string fixedText(double value, int decimals) {
  decimals = std::max(decimals, 0);
  double const scaled = std::floor(std::abs(value) * std::pow(10.0, decimals) + 0.5);
  if (!std::isfinite(scaled)) return {};
  std::string text = CodecSupport::formatFixed(scaled, 0, decimals + 1);
  std::ranges::replace(text, ' ', '0');
  text.insert(text.end() - decimals, '.');
  return value < 0 ? '-' + text : text;
}

std::string exponentText(double value, int width, int decimals, char letter) {
  if (!std::isfinite(value)) return {};
  double mantissa = 0;
  int exponent = 0;
  DEMFileIO::SplitDouble(value, mantissa, exponent);
  std::string tail{letter, exponent < 0 ? '-' : '+'};
  if (std::abs(exponent) < 10) tail += '0';
  tail += std::to_string(std::abs(exponent));

  // Up to a third of the decimals give way to a sign or a long exponent.
  int const excess =
      decimals + 2 + (mantissa < 0) + static_cast<int>(tail.size()) - width;
  if (excess > static_cast<int>(decimals * 0.34)) return {};
  return fixedText(mantissa, decimals - std::max(excess, 0)) + tail;
}

/// Appends what the stream has of `count` characters.
void readMore(Stream& stream, std::string& text, std::size_t count) {
  std::size_t size = text.size();
  text.resize(size + count);
  for (int got = 1; got > 0 && size < text.size(); size += std::max(got, 0)) {
    got = 0;
    stream.read(static_cast<int>(text.size() - size),
                reinterpret_cast<unsigned char*>(text.data() + size), got);
  }
  text.resize(size);
}

void fillRecord(char* buffer, std::string_view text, std::size_t size) {
  std::fill(std::ranges::copy(text, buffer).out, buffer + size, ' ');
}

bool readForward(Stream& stream, char* buffer, std::size_t size) {
  std::string text;
  readMore(stream, text, size);
  if (text.empty()) return false;
  while (size == DEMFileIO::recordSize && text.find_first_of(lineEnds) == 0) {
    text.erase(0, text.find_first_not_of(lineEnds));
    readMore(stream, text, size - text.size());
  }
  std::size_t const lineEnd = text.find_first_of(lineEnds);
  fillRecord(buffer, text.substr(0, lineEnd), size);
  if (lineEnd == text.npos) return true;
  return stream.seek(-static_cast<int>(text.size() - lineEnd - 1), stream.FromCurrent) >=
         0;
}

/// The record that ends at `end`. The stream then stands anywhere.
bool readBackward(Stream& stream, std::int64_t end, char* buffer, std::size_t size) {
  auto const wanted = static_cast<std::int64_t>(size);
  if (end < wanted) return false;
  // Twice as much, for the line ends after it.
  std::string text(static_cast<std::size_t>(std::min(end, 2 * wanted)), ' ');
  if (!CodecSupport::readAt(stream, end - std::ssize(text),
                            {reinterpret_cast<std::uint8_t*>(text.data()), text.size()}))
    return false;
  if (size == DEMFileIO::recordSize) text.resize(text.find_last_not_of(lineEnds) + 1);
  text.erase(0, text.size() - std::min(text.size(), size));
  fillRecord(buffer, text.substr(text.find_last_of(lineEnds) + 1), size);
  return true;
}

bool getRecordBefore(Stream& stream, bool theEnd, char* buffer, std::size_t size) {
  int const position = stream.seek(0, stream.FromCurrent);
  if (position < 0) return false;
  bool const isRead = readBackward(
      stream, theEnd ? CodecSupport::streamSize(stream) : position, buffer, size);
  return CodecSupport::seekTo(stream, position) && isRead;
}

void skipSpace(std::string_view& text) {
  while (!text.empty() && FixedFields::isSpace(text[0])) text.remove_prefix(1);
}

}  // namespace

void DEMFileIO::GetString(char const* field, char* text, int width, bool trim) {
  FixedFields::copyText(text, field, width, trim);
}

char* DEMFileIO::CopyBuffer(char* to, char const* from, int maxChars) {
  return FixedFields::copyText(to, from, maxChars);
}

void DEMFileIO::GetChar(char const* field, char& out) {
  if (field) out = *field;
}

void DEMFileIO::GetInt(char const* field, int& out, int width) {
  if (field && width > 0) out = CodecSupport::intOf(view(field, width));
}

void DEMFileIO::GetDouble(char const* field, double& out, int width) {
  if (!field || width < 1) return;
  std::string text(view(field, width));
  std::ranges::replace_if(
      text, [](char c) { return c == 'D' || c == 'd'; }, 'E');
  out = CodecSupport::doubleOf(text);
}

void DEMFileIO::GetFloat(char const* field, float& out, int width) {
  double value = out;
  GetDouble(field, value, width);
  out = static_cast<float>(value);
}

bool DEMFileIO::GetCheckedInt(char const* field, int& out, int width) {
  if (width < 1 || !IsFieldNumeric(field, width)) return false;
  GetInt(field, out, width);
  return true;
}

bool DEMFileIO::IsFieldNumeric(char const* field, unsigned long width) {
  std::string_view const text = view(field, width);
  return std::ranges::any_of(text, FixedFields::isDigit) &&
         std::ranges::all_of(
             text, [](char c) { return IsFloatChar(c) || FixedFields::isSpace(c); });
}

bool DEMFileIO::IsFieldBlank(char const* field, unsigned long width) {
  return FixedFields::isBlank(view(field, width));
}

bool DEMFileIO::IsFloatChar(char c) { return FixedFields::isFloatChar(c); }

void DEMFileIO::PutString(char* field, char const* text, int width) {
  if (text && width > 0) CopyChars(PadBuffer(field, 0, width), text, width);
}

char* DEMFileIO::CopyChars(char* to, char const* from, int maxChars) {
  for (int i = 0; to && from && i < maxChars && from[i]; ++i) to[i] = from[i];
  return to;
}

char* DEMFileIO::PadBuffer(char* buffer, unsigned long first, unsigned long end) {
  if (buffer && first < end) std::fill(buffer + first, buffer + end, ' ');
  return buffer;
}

void DEMFileIO::PutChar(char* field, char c) {
  if (field) *field = c;
}

void DEMFileIO::PutInt(char* field, int value, int width) {
  putRightAligned(field, std::to_string(value), width);
}

void DEMFileIO::PutDoubleF(char* field, double value, int width, int decimals) {
  putRightAligned(field, fixedText(value, decimals), width);
}

void DEMFileIO::PutDouble(char* field, double value, int width, int decimals,
                          char format) {
  if (format == 'F' || format == 'f') return PutDoubleF(field, value, width, decimals);
  char const letter = format == 'E' || format == 'e' ? 'E' : 'D';
  putRightAligned(field, exponentText(value, width, decimals, letter), width);
}

void DEMFileIO::PutFloat(char* field, float value, int width, int decimals, char format) {
  PutDouble(field, value, width, decimals, format);
}

void DEMFileIO::SplitDouble(double value, double& mantissa, int& exponent) {
  mantissa = 0;
  exponent = 0;
  if (value == 0 || !std::isfinite(value)) return;
  exponent = static_cast<int>(std::floor(std::log10(std::abs(value)))) + 1;
  // In two steps where the power itself is no double.
  int const first = std::clamp(exponent, -300, 300);
  mantissa = value / std::pow(10.0, first) / std::pow(10.0, exponent - first);
}

bool DEMFileIO::GetDEMRecord(Stream* stream, char* buffer, bool forward,
                             unsigned long size) {
  if (!stream || !buffer) return false;
  if (size == 0) return true;
  return forward ? readForward(*stream, buffer, size)
                 : getRecordBefore(*stream, false, buffer, size);
}

bool DEMFileIO::GetLastDEMRecord(Stream* stream, char* buffer, unsigned long size) {
  return stream && buffer && getRecordBefore(*stream, true, buffer, size);
}

bool DEMFileIO::PutDEMRecord(Stream* stream, char const* record, unsigned long size) {
  return stream && stream->write(static_cast<int>(size),
                                 reinterpret_cast<unsigned char const*>(record));
}

long DEMFileIO::FindEOL(char const* text, unsigned long length) {
  // Two searches for one character each are many times faster than one for either.
  std::string_view const all = view(text, length);
  std::size_t const feed = all.find('\n');
  return static_cast<long>(std::min(feed, all.substr(0, feed).find('\r')));
}

long DEMFileIO::FindEOLRev(char const* text, unsigned long length) {
  return static_cast<long>(view(text, length).find_last_of(lineEnds));
}

bool DEMFileIO::FindNonSpace(char*& text, unsigned long& remaining) {
  for (; remaining >= 4 && std::memcmp(text, "    ", 4) == 0; remaining -= 4) text += 4;
  for (; remaining > 0 && *text == ' '; --remaining) ++text;
  return remaining > 0;
}

bool DEMFileIO::IsSDTSHeader(char const* text, unsigned long& latPos,
                             unsigned long& lonPos, unsigned long& sdtsPos) {
  std::string_view const name(text ? text : "");
  latPos = name.find(pszMarkerLAT);
  lonPos = name.find(pszMarkerLON);
  sdtsPos = name.find(pszMarkerSDTS1);
  if (sdtsPos == name.npos) sdtsPos = name.find(pszMarkerSDTS2);
  return latPos < lonPos && lonPos < sdtsPos && sdtsPos != name.npos;
}

bool DEMFileIO::GetSDTSDegrees(char const* text, unsigned long length, double& degrees) {
  std::string_view rest = view(text, length);
  std::string_view negativeSide;
  if (rest.starts_with(pszMarkerLAT)) {
    rest.remove_prefix(pszMarkerLAT.size());
    negativeSide = "S";
  } else if (rest.starts_with(pszMarkerLON)) {
    rest.remove_prefix(pszMarkerLON.size());
    negativeSide = "W";
  }
  double parts[3] = {};
  int found = 0;
  for (unsigned long used = 0;
       found < 3 && GetSDTSDouble(rest.data(), rest.size(), parts[found], used); ++found)
    rest.remove_prefix(used);
  if (found == 0) return false;
  skipSpace(rest);
  degrees = std::abs(parts[0]) + std::abs(parts[1]) / 60 + std::abs(parts[2]) / 3600;
  if (parts[0] < 0 || (!negativeSide.empty() && rest.starts_with(negativeSide)))
    degrees = -degrees;
  return true;
}

bool DEMFileIO::GetSDTSDouble(char const* text, unsigned long length, double& value,
                              unsigned long& used) {
  std::string_view rest = view(text, length);
  skipSpace(rest);
  std::string_view const number(rest.begin(),
                                std::ranges::find_if_not(rest, IsFloatChar));
  if (std::ranges::none_of(number, FixedFields::isDigit)) return false;
  value = CodecSupport::doubleOf(rest);
  used = length - rest.size() + number.size();
  return true;
}

void DEMFileIO::TrimSDTSLatLon(char* text, unsigned long first, unsigned long end) {
  if (text && first < end)
    std::memmove(text + first, text + end, std::strlen(text + end) + 1);
}
