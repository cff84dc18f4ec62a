#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

/// Fields of a fixed width in records of text. No locale changes the classes of their
/// characters.
namespace FixedFields {

constexpr bool isSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
constexpr bool isDigit(char c) { return c >= '0' && c <= '9'; }
constexpr bool isLetter(char c) {
  return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}
constexpr bool isFloatChar(char c) {
  return isDigit(c) || c == '+' || c == '-' || c == '.';
}
constexpr bool isBlank(std::string_view field) {
  return std::all_of(field.begin(), field.end(), isSpace);
}

/// Empty for a null field or a width below 1.
constexpr std::string_view view(char const* field, std::ptrdiff_t width) {
  return field && width > 0 ? std::string_view(field, static_cast<std::size_t>(width))
                            : std::string_view();
}

/// Cuts the blanks off the end of a text, which may be null.
inline char* trimBlanks(char* text) {
  if (text) text[std::string_view(text).find_last_not_of(' ') + 1] = '\0';
  return text;
}

/// Copies up to `width` characters or a zero byte, and ends them with a zero byte. Does
/// nothing for a null pointer or a width below 1.
inline char* copyText(char* to, char const* from, int width, bool trimsBlanks = false) {
  if (!to || !from || width < 1) return to;
  *std::copy(from, std::find(from, from + width, '\0'), to) = '\0';
  return trimsBlanks ? trimBlanks(to) : to;
}

}  // namespace FixedFields
