#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <new>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/base/DataBuffer.h"
#include "core/base/FileSpecifier.h"
#include "core/base/StringBuffer.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/io/ByteCursor.h"
#include "formats/common/io/ByteOrder.h"
#include "formats/common/io/FormatStreamIo.h"

/// The chores of all codecs. What they answer alike stands in CodecBase.h,
/// ReadFileBase.h, RowIteratorBase.h, WriteFileBase.h and CodecProperty.h. ByteReader.h
/// reads coded rows, OutputFile.h looks after a written file.
namespace CodecSupport {

// --- Failures

[[noreturn]] void fail(char const* message,
                       Orvi::FormatCodecException::ExceptionType type);
/// "Corrupt image file", or what else a library says about the damage.
[[noreturn]] void failCorrupt(char const* message = "Corrupt image file");

/// What `answer` answers, an Orvi::ImageFormatCodec::Decodability; "not this format" when
/// it throws.
template <typename Answer>
int probe(Answer answer) noexcept {
  try {
    return answer();
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
  } catch (...) {
  }
  return Orvi::ImageFormatCodec::NotThisFormat;
}

/// What `call` answers; false or null when it throws one of the library's exceptions.
template <typename Call>
auto unlessThrown(Call call) -> decltype(call()) {
  try {
    return call();
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
    return {};
  }
}

/// For destructors: what `call` throws is dropped.
template <typename Call>
void quietly(Call call) noexcept {
  try {
    call();
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
  } catch (...) {
  }
}

// --- Files and streams

/// The file opened for reading, null when it is no path or can't be opened. Throws
/// nothing.
std::unique_ptr<FormatStreamIo> openFile(Orvi::FileSpecifier const& file);

/// Fills all of `bytes`, or answers false. Short reads are continued.
bool readExactly(Orvi::DataStreamInterface& stream, std::span<std::uint8_t> bytes);
/// The same from a position. The stream then stands anywhere.
bool readAt(Orvi::SeekableDataStreamInterface& stream, std::int64_t position,
            std::span<std::uint8_t> bytes);
/// Goes to a position from the start. False beyond 2 GB in streams that aren't the
/// library's own.
bool seekTo(Orvi::SeekableDataStreamInterface& stream, std::int64_t position);
/// -1 when the stream can't tell. It then stands anywhere.
std::int64_t streamSize(Orvi::SeekableDataStreamInterface& stream);
/// Of a stream that is being read, and stays where it stands. False when it can't tell.
bool isShorterThan(Orvi::DataStreamInterface& stream, std::int64_t bytes);

// --- Sizes that a file claims

/// The product of sizes that must each be above 0. Throws "Corrupt image file" when one
/// isn't or the product exceeds an int.
int checkedSize(std::initializer_list<std::int64_t> factors);
/// Bytes of a stored row of `columns` pixels, padded to a multiple of `alignment`.
/// Throws like checkedSize.
int storedRowBytes(std::int64_t columns, int bitsPerPixel, int alignment = 1);
/// Whether a file of so many bytes can hold a picture of that size in run lengths, or a
/// part of it that is worth reading. Up to 64 million pixels may all be blank.
bool canHold(std::int64_t fileBytes, std::int64_t rows, std::int64_t columns);

// --- Texts and numbers

/// The user-visible text of that number; none for 0.
Orvi::StringBuffer codecText(unsigned int number);
/// Equal texts, whatever their character types.
bool sameText(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);

/// Reads a number after white space, as scanf does in the "C" locale, and moves `text`
/// past it. Without one, or when it doesn't fit, `text` stays.
std::optional<double> takeDouble(std::string_view& text);
std::optional<int> takeInt(std::string_view& text);
/// The number that the next word begins with. A comma is the point: many countries write
/// it so, and where this is asked no second number follows.
std::optional<double> decimalOf(std::string_view text);
/// What atoi and atof give for a field of fixed width: 0 without a number.
int intOf(std::string_view field);
double doubleOf(std::string_view field);
/// As printf's "%*.*f" in the "C" locale.
std::string formatFixed(double value, int decimals, int width = 0);

// --- Properties. Copies belong to the caller: release() them into a `return`.

using Property = std::unique_ptr<Orvi::FormatCodecPropertyInterface>;
using PropertyList = Orvi::FormatCodecPropertySetIterator;

/// A copy of the first property with that identifier, or null.
Property firstProperty(PropertyList& list,
                       Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier);
/// The same by name.
Property firstProperty(PropertyList& list, Orvi::StringBuffer const& name);

// --- Rows of a frame being written

/// Throws unless `rows` delivers that size, in rows that hold pixels of so many bits: a
/// client can describe one model and hand over rows of another.
void requireSize(Orvi::RowIteratorInterface& rows, int height, int width,
                 int bitsPerPixel = 1);

/// Calls `use(std::span<std::uint8_t>, int row)` for every row, until it answers false.
/// False when it did, the rows couldn't begin or the client stopped them.
template <typename Use>
bool forEachRow(Orvi::RowIteratorInterface& rows, Use use) {
  if (!rows.beginReadingRows()) return false;
  int const numRows = rows.numRows();
  Orvi::DataBuffer buffer(rows.rowBytes());
  bool goOn = true;
  for (int row = 0; row < numRows && goOn; ++row) {
    rows.getRow(&buffer);
    goOn = use(std::span<std::uint8_t>(buffer.dataPtr(),
                                       static_cast<std::size_t>(buffer.numBytes())),
               row);
    if (goOn && row + 1 < numRows) goOn = rows.incrementRowPointer();
  }
  rows.doneReadingRows();
  return goOn;
}

}  // namespace CodecSupport
