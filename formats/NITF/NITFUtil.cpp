/*
 * Serves the NITF code with fixed-width fields, lists of "NAME=value" texts, a search through
 * tagged records, and conversions of samples in byte order, width and colour space. Lists and
 * their texts are allocated with new[] and belong to whoever holds the pointer. Adding a text
 * frees the old array, so a caller must go on with the pointer it gets back. ExtractMetadata links
 * fields to lists: it cuts a field out, trims it and sets it under a name.
 */
#include "formats/NITF/NITFUtil.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"
#include "formats/common/text/FixedFields.h"

using CodecSupport::equalsIgnoringCase;
using CodecSupport::startsWithIgnoringCase;

namespace NITFUtil {

namespace {

constexpr int tagBytes = 6;
// The tag and a length of five characters. That length doesn't include these 11 bytes.
constexpr int recordHeadBytes = 11;

template <typename Word>
void swapWords(std::uint8_t* data, int count, std::ptrdiff_t stride) {
  auto const swap = [](std::uint8_t* word) {
    CodecSupport::storeLittle<Word>(word, CodecSupport::loadBig<Word>(word));
  };
  // With a stride that the compiler knows, it swaps many words at once.
  if (stride == sizeof(Word))
    for (int i = 0; i < count; ++i) swap(data + i * sizeof(Word));
  else
    for (int i = 0; i < count; ++i) swap(data + i * stride);
}

}  // namespace

char* GetField(char* dest, char const* buffer, int offset, int width) {
  *std::copy_n(buffer + offset, width, dest) = '\0';
  return dest;
}

char* TrimRight(char* text) { return FixedFields::trimBlanks(text); }

int StringListCount(char** list) {
  int count = 0;
  while (list && list[count]) ++count;
  return count;
}

char** StringListAddString(char** list, char const* text) {
  if (!text) return list;
  int const count = StringListCount(list);
  // One place more for the new text and one for the null at the end, which make_unique supplies.
  // The texts themselves move over, so only the old array is freed, and only once nothing can
  // throw any more.
  auto longer = std::make_unique<char*[]>(static_cast<std::size_t>(count) + 2);
  *std::copy_n(list, count, longer.get()) = StringDuplicate(text);
  delete[] list;
  return longer.release();
}

char** StringListAddNameValue(char** list, char const* name, char const* value) {
  if (!name || !value) return list;
  return StringListAddString(list, (std::string(name) + '=' + value).c_str());
}

char** StringListSetNameValue(char** list, char const* name, char const* value) {
  if (!name) return list;
  std::string_view const key(name);
  char** const end = list + StringListCount(list);
  // The separator must follow the name directly, so "A" doesn't find "AB=1". It is kept when the
  // value changes: "A:1" set to 2 becomes "A:2".
  char** const entry = std::find_if(list, end, [&](char const* text) {
    return startsWithIgnoringCase(text, key) &&
           (text[key.size()] == '=' || text[key.size()] == ':');
  });
  if (entry == end) return StringListAddNameValue(list, name, value);

  // The old text is freed last, because its separator is still needed and `value` may point into
  // it. Removal moves the later entries down together with the closing null.
  char* const old = *entry;
  if (value)
    *entry = StringDuplicate((std::string(key) + old[key.size()] + value).c_str());
  else
    std::copy(entry + 1, end + 1, entry);
  delete[] old;
  return list;
}

char const* StringListGetValue(char** list, char const* name) {
  // Skips the name and one separator, so "A" finds "5" in "A=5". An entry no longer than the name
  // answers its own terminator instead of a place behind it.
  for (; list && name && *list; ++list)
    if (startsWithIgnoringCase(*list, name))
      return *list + std::min(std::strlen(name) + 1, std::strlen(*list));
  return "";
}

char const* StringListGetField(char** list, int index) {
  return index >= 0 && index < StringListCount(list) ? list[index] : "";
}

char** StringListDuplicate(char** list) {
  int const count = StringListCount(list);
  if (count == 0) return nullptr;
  // The braces fill the array with nulls, so if a copy throws midway, the owner finds an end and
  // frees just the texts made so far.
  StringList copy(new char* [static_cast<std::size_t>(count) + 1] {});
  std::transform(list, list + count, copy.get(), StringDuplicate);
  return copy.release();
}

void StringListDestroy(char** list) {
  for (char** entry = list; entry && *entry; ++entry) delete[] * entry;
  delete[] list;
}

char* StringDuplicate(char const* text) {
  return text ? std::strcpy(new char[std::strlen(text) + 1], text) : nullptr;
}

void ExtractMetadata(char*** list, char const* buffer, int offset, int width,
                     char const* name) {
  std::string value(static_cast<std::size_t>(width) + 1, '\0');
  *list = StringListSetNameValue(
      *list, name, TrimRight(GetField(value.data(), buffer, offset, width)));
}

char const* FindTRE(char const* area, int size, char const* tag, int* length) {
  for (std::int64_t at = 0; size - at >= recordHeadBytes;) {
    std::string_view const head(area + at, recordHeadBytes);
    int const claimed = CodecSupport::intOf(head.substr(tagBytes));
    // A negative length could keep the search in place or send it backwards. Otherwise a record at
    // 0 that claims 20 bytes puts the next head at 31.
    if (claimed < 0) break;
    if (equalsIgnoringCase(head.substr(0, tagBytes), tag)) {
      if (length) *length = claimed;
      return area + at + recordHeadBytes;
    }
    at += recordHeadBytes + claimed;
  }
  return nullptr;
}

std::optional<std::string_view> findWholeTRE(std::string_view area, char const* tag,
                                             int leastBytes) {
  int length = 0;
  char const* const data =
      FindTRE(area.data(), static_cast<int>(area.size()), tag, &length);
  // The claim is held against what is left behind the head: in an area of 40 bytes, data at 11 can
  // have at most 29.
  if (!data || length < leastBytes || length > area.data() + area.size() - data)
    return std::nullopt;
  return std::string_view(data, static_cast<std::size_t>(length));
}

void SwapWords(void* data, int wordSize, int count, int stride) {
  // swapWords always leaves the little-endian order, so it must not run on a processor of the
  // other kind. Word sizes other than 2, 4 and 8 leave the data as it is.
  if (isMotorola()) return;
  auto* const bytes = static_cast<std::uint8_t*>(data);
  if (wordSize == 2) swapWords<std::uint16_t>(bytes, count, stride);
  if (wordSize == 4) swapWords<std::uint32_t>(bytes, count, stride);
  if (wordSize == 8) swapWords<std::uint64_t>(bytes, count, stride);
}

// Bytes 0x12, 0x34, 0x56 become 0x123 and 0x456. A single last sample takes two bytes, and the
// third isn't read.
void Expand_12_16(int count, unsigned short* out, unsigned char* in) {
  for (; count >= 2; count -= 2, in += 3) {
    *out++ = static_cast<unsigned short>(in[0] << 4 | in[1] >> 4);
    *out++ = static_cast<unsigned short>((in[1] & 15) << 8 | in[2]);
  }
  if (count == 1) *out = static_cast<unsigned short>(in[0] << 4 | in[1] >> 4);
}

// The results are neither rounded nor limited: pure red of 255 gives about 76.2, 85.0 and 255.5.
void Convert_RGB_YCBCR(int r, int g, int b, double& y, double& cb, double& cr) {
  y = 0.299 * r + 0.587 * g + 0.114 * b;
  cb = 128 - 0.1687 * r - 0.3313 * g + 0.5 * b;
  cr = 128 + 0.5 * r - 0.4187 * g - 0.0813 * b;
}

void convertPixelsToRgb(unsigned char* pixels, int count, int pixelBytes) {
  for (; count > 0; --count, pixels += pixelBytes) {
    int rgb[3];
    Convert_YCBCR_RGB(pixels[0], pixels[1], pixels[2], rgb[0], rgb[1], rgb[2]);
    // Y and Cr of 255 give a red of 433, which would wrap to 177 in a byte without the limit. A
    // fourth byte of a pixel stays untouched.
    for (int i = 0; i < 3; ++i)
      pixels[i] = static_cast<unsigned char>(std::clamp(rgb[i], 0, 255));
  }
}

}  // namespace NITFUtil
