/*
 * Wraps FormatStreamIo in calls that take a bare handle and unsigned numbers, and trims, filters
 * and copies fixed-width texts. A handle from FileOpen belongs to the caller, who gives it to
 * FileClose or keeps it in a Handle. Callers test the numbers with isValidSize, and compare what
 * FileRead answers with what they asked for, since it can be less.
 */
#include "formats/FAST/FASTFileIO.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/FixedFields.h"

namespace {

// What -1 becomes when it is cast to unsigned, as FileSeek does with the stream's answer.
constexpr unsigned int failure = 0xFFFFFFFF;

}  // namespace

bool FASTFileIO::isValidSize(unsigned int size) { return size != failure; }

void* FASTFileIO::FileOpen(Orvi::FileSpecifier const& file) {
  return CodecSupport::openFile(file).release();
}

void FASTFileIO::FileClose(void* file) { delete static_cast<FormatStreamIo*>(file); }

unsigned int FASTFileIO::FileSeek(void* file, int offset, SEEK_ORIGIN origin) {
  auto const base = origin == FromCurrent ? FormatStreamIo::FromCurrent
                    : origin == FromEnd   ? FormatStreamIo::FromEnd
                                          : FormatStreamIo::FromStart;
  return static_cast<unsigned int>(streamOf(file).seek(offset, base));
}

unsigned int FASTFileIO::FileRead(void* file, unsigned int count, void* bytes) {
  if (count > INT_MAX) return failure;
  int got = 0;
  streamOf(file).read(static_cast<int>(count), static_cast<unsigned char*>(bytes), got);
  return static_cast<unsigned int>(got);
}

unsigned int FASTFileIO::FileTell(void* file) {
  return file ? FileSeek(file, 0, FromCurrent) : failure;
}

FormatStreamIo& FASTFileIO::streamOf(void* file) {
  return *static_cast<FormatStreamIo*>(file);
}

char* FASTFileIO::trimRight(char* text) { return FixedFields::trimBlanks(text); }

char* FASTFileIO::removeSpaces(char* text) {
  // remove moves the kept characters forward and answers their new end, where the text must be
  // cut: "A B" becomes "AB".
  if (text) *std::remove(text, text + std::strlen(text), ' ') = '\0';
  return text;
}

char* FASTFileIO::removeInvalidBandCodes(char* text) {
  if (!text) return text;
  // Losing a code at its first use drops repeats and foreign characters alike: "1123X" becomes
  // "123".
  std::string unused = "1234578LH";
  char* kept = text;
  for (char const* code = text; *code; ++code)
    if (std::erase(unused, *code) > 0) *kept++ = *code;
  *kept = '\0';
  return text;
}

char* FASTFileIO::subString(char* out, char const* from, int start, int length,
                            bool trim) {
  // Bad arguments leave out as it was, with no terminator added. from must have start + length
  // characters.
  if (!out || !from || start < 0 || length < 1) return out;
  *std::copy_n(from + start, length, out) = '\0';
  return trim ? trimRight(out) : out;
}
