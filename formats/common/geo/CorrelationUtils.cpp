/*
 * Reverses the byte order of numbers, singly, in arrays or in whole segments, and steps through
 * text by lines. For a segment, swab_segment picks a layout string and DecodeSequence walks it and
 * the record side by side, swapping in place.
 */
#include "formats/common/geo/CorrelationUtils.h"

#include <cstring>
#include <iterator>
#include <utility>

namespace {

// What the segments of the raster formats hold, from segment 0 on. Their own byte order
// decides whether the numbers are to be swapped.
constexpr char const* segmentLayouts[] = {
    "",
    "",
    "ssss(2d2ddssssssl144c)",
    "ssss256l",
    "2d2ddssssssl144c",
    "2cs4c20d",
    "ssss(2d2d2d2dddsscc144c16c2c)",
    "",
    "ssss(2d2ddssssssl144c)",
    "",
    "ssss(2d2ddssssssl144c)",
    "",
    "s256c",
    "ss256l",
    "ssss(ddddddsssssss50c144c)",
    "s6cl4cd32c32c",
    "",
    "",
    "ddddddsssssss50c144c",
    "s256c256c256c",
};

void swapEach(unsigned char* values, int count, int size) {
  for (unsigned char* value = values; count > 0; --count, value += size)
    for (int i = 0; i < size / 2; ++i) std::swap(value[i], value[size - 1 - i]);
}

}  // namespace

// The record has to be as long as its layout says, since no length is checked. Unknown segments
// and those with an empty layout stay as they are.
void CorrelationUtils::swab_segment(char* record, int segment) {
  if (segment < 0 || segment >= static_cast<int>(std::size(segmentLayouts))) return;
  auto* cursor = reinterpret_cast<unsigned char*>(record);
  // The cast is only for the signature; the layout is just read.
  auto* layout =
      reinterpret_cast<unsigned char*>(const_cast<char*>(segmentLayouts[segment]));
  DecodeSequence(layout, 1, &cursor);
}

// Returns the place after the closing bracket or at the end of the layout, null for an unknown
// letter. `record` moves on past all that was handled: "2d2dd" swaps five doubles, 40 bytes.
unsigned char* CorrelationUtils::DecodeSequence(unsigned char* layout, int times,
                                                unsigned char** record) {
  if (times < 1) return layout;
  while (*layout) {
    int count = 0;
    bool const counted = *layout >= '0' && *layout <= '9';
    for (; *layout >= '0' && *layout <= '9'; ++layout)
      count = count * 10 + (*layout - '0');
    if (!counted) count = 1;

    int size = 0;
    switch (*layout++) {
      case 'c':
        *record += count;
        // Characters have no byte order and are only stepped over.
        continue;
      case 's':
        size = 2;
        break;
      case 'l':
        size = 4;
        break;
      case 'd':
        size = 8;
        break;
      case '(': {
        unsigned char* end = layout;
        // Each round reads the same part of the layout again, while the record moves on.
        for (int i = 0; i < count && end; ++i) end = DecodeSequence(layout, 1, record);
        if (!end) return nullptr;
        layout = end;
        continue;
      }
      case ')':
        return layout;
      default:
        return nullptr;
    }
    swapEach(*record, count, size);
    *record += count * size;
  }
  return layout;
}

void CorrelationUtils::swabns(unsigned short* values, int count) {
  swapEach(reinterpret_cast<unsigned char*>(values), count, 2);
}

void CorrelationUtils::swabnl(unsigned int* values, int count) {
  swapEach(reinterpret_cast<unsigned char*>(values), count, 4);
}

void CorrelationUtils::swabnd(double* values, int count) {
  swapEach(reinterpret_cast<unsigned char*>(values), count, 8);
}

void CorrelationUtils::swabn(unsigned short* values, unsigned short count) {
  swabns(values, count);
}

unsigned short CorrelationUtils::swab1(unsigned short value) {
  // 0x1234 becomes 0x3412; the cast drops what the shift moved above 16 bits.
  return static_cast<unsigned short>(value << 8 | value >> 8);
}

unsigned int CorrelationUtils::swab1l(unsigned int value) {
  return __builtin_bswap32(value);
}

// Gives the start of the next line that isn't empty, null if no line break follows. '\r' counts as
// the break only when no '\n' follows anywhere.
char const* CorrelationUtils::getNextWordPtr(char const* text) {
  char const* end = std::strchr(text, '\n');
  if (!end) end = std::strchr(text, '\r');
  return end ? end + std::strspn(end, "\r\n") : nullptr;
}

// Copies one line without its '\r' and moves `text` past the '\n'. An empty line still answers
// true; only the end of the text gives false. `line` needs room for the longest line and its
// closing zero.
bool CorrelationUtils::returnALine(char*& text, char*& line) {
  // `line` must already hold a terminated string on entry, as its length is measured here.
  std::memset(line, 0, std::strlen(line));
  if (!text || !*text) return false;
  char* to = line;
  for (; *text && *text != '\n'; ++text)
    if (*text != '\r') *to++ = *text;
  *to = 0;
  if (*text) ++text;
  return true;
}
