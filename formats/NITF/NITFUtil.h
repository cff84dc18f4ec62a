#pragma once

#include <bit>
#include <optional>
#include <string_view>
#include <utility>

/// Whether this processor stores the most significant byte first, as the files do.
constexpr bool isMotorola() { return std::endian::native == std::endian::big; }

namespace NITFUtil {

// --- Fields of fixed width

/// `dest` holds `width` characters and a terminator.
char* GetField(char* dest, char const* buffer, int offset, int width);
char* TrimRight(char* text);

// --- Lists of "NAME=value" texts, ended by null. A null list is empty. What changes a
// list answers the one to go on with.

int StringListCount(char** list);
char** StringListAddString(char** list, char const* text);
char** StringListAddNameValue(char** list, char const* name, char const* value);
/// Replaces the value of an entry of that name; a null value removes the entry.
char** StringListSetNameValue(char** list, char const* name, char const* value);
/// Of the first entry that begins with `name` in any case; empty when there is none.
char const* StringListGetValue(char** list, char const* name);
/// Empty for an index out of range.
char const* StringListGetField(char** list, int index);
char** StringListDuplicate(char** list);
void StringListDestroy(char** list);
/// For `delete[]`.
char* StringDuplicate(char const* text);
/// Sets `name` to a field without its trailing blanks.
void ExtractMetadata(char*** list, char const* buffer, int offset, int width,
                     char const* name);

/// The owner of such a list.
class StringList {
 public:
  explicit StringList(char** list = nullptr) : list_(list) {}
  StringList(StringList const&) = delete;
  StringList& operator=(StringList&& other) noexcept {
    std::swap(list_, other.list_);
    return *this;
  }
  ~StringList() { StringListDestroy(list_); }

  void set(char const* name, std::string_view field) {
    ExtractMetadata(&list_, field.data(), 0, static_cast<int>(field.size()), name);
  }
  char** get() const { return list_; }
  char** release() { return std::exchange(list_, nullptr); }

 private:
  char** list_;
};

// --- Tagged record extensions

/// The data of the first record with that tag, or null. `length`, which may be null, gets
/// what the record claims: it can reach beyond the area.
char const* FindTRE(char const* area, int size, char const* tag, int* length);
/// The same; none for a record that leaves its area or has fewer than `leastBytes`.
std::optional<std::string_view> findWholeTRE(std::string_view area, char const* tag,
                                             int leastBytes);

// --- Samples

/// From the order of the files to this processor's, for words of 2, 4 and 8 bytes.
void SwapWords(void* data, int wordSize, int count, int stride);
void Expand_12_16(int count, unsigned short* out, unsigned char* in);

/// The results are truncated, and can lie outside 0 to 255.
inline void Convert_YCBCR_RGB(double y, double cb, double cr, int& r, int& g, int& b) {
  r = static_cast<int>(y + 1.402 * (cr - 128));
  g = static_cast<int>(y - 0.34414 * (cb - 128) - 0.71414 * (cr - 128));
  b = static_cast<int>(y + 1.772 * (cb - 128));
}
void Convert_RGB_YCBCR(int r, int g, int b, double& y, double& cb, double& cr);
/// Turns Y, Cb and Cr, the first three bytes of each pixel, into red, green and blue.
void convertPixelsToRgb(unsigned char* pixels, int count, int pixelBytes);

}  // namespace NITFUtil
