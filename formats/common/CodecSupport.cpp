/*
 * Holds what codecs share: raising errors, reading streams, limiting sizes, parsing numbers and
 * searching properties. Size checks throw through fail(), whereas reading and parsing report
 * failure by false or an empty optional. The stream functions use the 64-bit positions of
 * FormatStreamIo where they find one and keep other streams within int. The take functions read a
 * number at the front of a view and move the view past it only on success.
 */
#include "formats/common/CodecSupport.h"

#ifdef __APPLE__
#include <xlocale.h>
#endif

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <climits>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <string>

#include "formats/common/text/AsciiText.h"
#include "formats/common/text/OrviResourceFinder.h"

namespace CodecSupport {

namespace {

/// Moves past white space and a plus sign, which from_chars doesn't know.
std::string_view numberStart(std::string_view text) {
  // For blank text find_first_not_of() gives npos; the minimum turns this into removing
  // everything.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
  // The plus sign stays in "+-5", so that it fails instead of being read as -5.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  return text;
}

using std::from_chars;

#ifndef __cpp_lib_to_chars
/// Some standard libraries read integers only.
std::from_chars_result from_chars(char const* start, char const* end, double& number) {
  // A fixed "C" locale keeps the decimal sign a point, whatever locale the program has set. It is
  // created once and kept.
  static locale_t const plain = newlocale(LC_ALL_MASK, "C", locale_t());
  // strtod_l also reads hexadecimal numbers, and needs a terminator.
  std::string_view const whole(start, static_cast<std::size_t>(end - start));
  // "0x1F" is cut to "0" here, so it yields 0 and leaves "x1F" unread.
  std::string const text(whole.substr(0, whole.find_first_not_of("0123456789+-.eE")));
  char* stop = nullptr;
  errno = 0;
  double const value = strtod_l(text.c_str(), &stop, plain);
  // `stop` points into the copy, so its distance from the start is carried over to the caller's
  // text.
  char const* const next = start + (stop - text.c_str());
  if (next == start) return {start, std::errc::invalid_argument};
  if (errno == ERANGE) return {next, std::errc::result_out_of_range};
  number = value;
  return {next, std::errc()};
}
#endif

template <typename Number>
std::optional<Number> takeNumber(std::string_view& text) {
  std::string_view const start = numberStart(text);
  char const* const end = start.data() + start.size();
  Number number{};
  auto const [stop, error] = from_chars(start.data(), end, number);
  if (error != std::errc()) return std::nullopt;
  text = {stop, static_cast<std::size_t>(end - stop)};
  return number;
}

}  // namespace

void fail(char const* message, Orvi::FormatCodecException::ExceptionType type) {
  // What is thrown is a pointer: handlers must catch FormatCodecException*, as a catch by
  // reference wouldn't match.
  throw new Orvi::FormatCodecException(Orvi::AsciiStringBuffer(message), type);
}

void failCorrupt(char const* message) {
  fail(message, Orvi::FormatCodecException::CorruptFile);
}

// Null stands for a specifier that is no path, an empty path, or a constructor that threw.
std::unique_ptr<FormatStreamIo> openFile(Orvi::FileSpecifier const& file) {
  if (file.type() != Orvi::FileSpecifier::Path || file.string().isZero()) return nullptr;
  return unlessThrown([&] { return std::make_unique<FormatStreamIo>(file); });
}

// A read may deliver less than was asked for, so this goes on until the span is full. On failure
// the front of the span may already be overwritten.
bool readExactly(Orvi::DataStreamInterface& stream, std::span<std::uint8_t> bytes) {
  while (!bytes.empty()) {
    int const wanted = static_cast<int>(std::min<std::size_t>(bytes.size(), INT_MAX));
    int got = 0;
    stream.read(wanted, bytes.data(), got);
    // Zero bytes would make the loop endless, and more than wanted would move the span past its
    // end.
    if (got <= 0 || got > wanted) return false;
    bytes = bytes.subspan(static_cast<std::size_t>(got));
  }
  return true;
}

bool readAt(Orvi::SeekableDataStreamInterface& stream, std::int64_t position,
            std::span<std::uint8_t> bytes) {
  if (auto* file = dynamic_cast<FormatStreamIo*>(&stream))
    return file->readAt(position, bytes);
  return seekTo(stream, position) && readExactly(stream, bytes);
}

bool seekTo(Orvi::SeekableDataStreamInterface& stream, std::int64_t position) {
  if (position < 0) return false;
  auto const start = Orvi::SeekableDataStreamInterface::FromStart;
  if (auto* file = dynamic_cast<FormatStreamIo*>(&stream))
    return file->seek64(position, start) == position;
  // Larger positions are refused, since the cast to int would turn them into other positions.
  return position <= INT_MAX &&
         stream.seek(static_cast<int>(position), start) == position;
}

std::int64_t streamSize(Orvi::SeekableDataStreamInterface& stream) {
  if (auto* file = dynamic_cast<FormatStreamIo*>(&stream)) return file->size();
  return stream.seek(0, Orvi::SeekableDataStreamInterface::FromEnd);
}

// False also means that the answer is unknown: the stream can't seek, or its position is 0 or
// negative.
bool isShorterThan(Orvi::DataStreamInterface& stream, std::int64_t bytes) {
  using Seekable = Orvi::SeekableDataStreamInterface;
  auto* const seekable = dynamic_cast<Seekable*>(&stream);
  int const position = seekable ? seekable->seek(0, Seekable::FromCurrent) : -1;
  if (position < 1) return false;
  std::int64_t const size = streamSize(*seekable);
  // Finding the size may have moved the stream to its end, so the position is put back for the
  // caller.
  seekTo(*seekable, position);
  return size >= position && size < bytes;
}

int checkedSize(std::initializer_list<std::int64_t> factors) {
  std::int64_t product = 1;
  for (std::int64_t const factor : factors) {
    // Dividing first avoids the overflow it tests for. With 70,000 and 40,000 the second factor
    // exceeds INT_MAX / 70,000 = 30,678 and throws before the multiplication.
    if (factor < 1 || factor > INT_MAX / product) failCorrupt();
    product *= factor;
  }
  return static_cast<int>(product);
}

int storedRowBytes(std::int64_t columns, int bitsPerPixel, int alignment) {
  if (columns < 1 || columns > INT_MAX || bitsPerPixel < 1 || alignment < 1)
    failCorrupt();
  // Rounds up to bytes, then to the alignment: 10 columns of 24 bits take 30 bytes, and an
  // alignment of 4 makes that 33 / 4 = 8 units, or 32 bytes.
  std::int64_t const bytes = (columns * bitsPerPixel + 7) / 8;
  return checkedSize({(bytes + alignment - 1) / alignment, alignment});
}

// Keeps a small file from claiming a huge image. 8,000 by 8,000 pixels pass for any file size;
// 8,001 by 8,000 are 64,008,000 and need at least 251,012 bytes. The limits on each side keep the
// product within 64 bits.
bool canHold(std::int64_t fileBytes, std::int64_t rows, std::int64_t columns) {
  constexpr std::int64_t blankPixels = 64'000'000;
  constexpr std::int64_t longestRun = 255;
  return rows > 0 && rows <= INT_MAX && columns > 0 && columns <= INT_MAX &&
         rows * columns <= std::max(blankPixels, longestRun * fileBytes);
}

Orvi::StringBuffer codecText(unsigned int number) {
  Orvi::StringBuffer text;
  if (number != 0) OrviResourceFinder::formatLoadString(number, text);
  return text;
}

bool sameText(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b) {
  return a.toUtf8() == b.toUtf8();
}

std::optional<double> takeDouble(std::string_view& text) {
  std::string_view rest = text;
  auto const number = takeNumber<double>(rest);
  // from_chars accepts "inf" and "nan" too; they count as no number, and `text` stays where it
  // was.
  if (!number || !std::isfinite(*number)) return std::nullopt;
  text = rest;
  return number;
}

std::optional<int> takeInt(std::string_view& text) { return takeNumber<int>(text); }

std::optional<double> decimalOf(std::string_view text) {
  std::string word(takeWord(text));
  // A decimal comma is accepted here, so "1,5" gives 1.5. The change is made in a copy, as a view
  // can't be written to.
  std::ranges::replace(word, ',', '.');
  std::string_view number = word;
  return takeDouble(number);
}

// Zero is returned for an unreadable field as well, so callers can't tell it from a stored 0.
int intOf(std::string_view field) { return takeInt(field).value_or(0); }

double doubleOf(std::string_view field) { return takeDouble(field).value_or(0); }

std::string formatFixed(double value, int decimals, int width) {
  // The largest double has 309 digits before the point.
  std::string text(static_cast<std::size_t>(320 + decimals), '\0');
  auto const [end, error] = std::to_chars(text.data(), text.data() + text.size(), value,
                                          std::chars_format::fixed, decimals);
  text.resize(error == std::errc() ? static_cast<std::size_t>(end - text.data()) : 0);
  auto const wanted = static_cast<std::size_t>(std::max(width, 0));
  // Pads on the left and never cuts: 3.14159 with 2 decimals and width 6 becomes two blanks and
  // "3.14", while longer numbers exceed the width.
  if (text.size() < wanted) text.insert(0, wanted - text.size(), ' ');
  return text;
}

Property firstProperty(
    PropertyList& list,
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  auto const* property = list.openProperty(identifier);
  // The caller owns a clone, which doesn't depend on the list afterwards.
  return Property(property ? property->clone() : nullptr);
}

Property firstProperty(PropertyList& list, Orvi::StringBuffer const& name) {
  std::string const wanted = name.toUtf8();
  Property found;
  // An empty name finds nothing, rather than the first property without a name. The search moves
  // the list's own position.
  if (!wanted.empty())
    for (list.start(); !found && !list.endOfList(); list.step()) {
      auto const* const property = list.openProperty();
      if (property && property->getName().toUtf8() == wanted)
        found.reset(property->clone());
    }
  return found;
}

void requireSize(Orvi::RowIteratorInterface& rows, int height, int width,
                 int bitsPerPixel) {
  using Exception = Orvi::FormatCodecException;
  if (rows.numRows() < 1 || rows.numColumns() < 1)
    fail("Invalid RowIterator dimensions", Exception::InvalidRowIteratorDimensions);
  // Rows may be longer than the pixels need, but not shorter: 10 columns of 24 bits need at least
  // 30 bytes. The product is taken in 64 bits so that wide rows don't overflow.
  if (rows.numRows() != height || rows.numColumns() != width ||
      rows.rowBytes() < (std::int64_t{width} * bitsPerPixel + 7) / 8)
    fail("RowIterator-Set Parameters mismatch", Exception::RowIteratorMismatch);
}

}  // namespace CodecSupport
