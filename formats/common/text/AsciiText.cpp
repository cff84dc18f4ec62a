/*
 * Compares and cuts header text by fixed ASCII rules: only A to Z change case, and white space is
 * the six characters listed. The take functions move the caller's view forward. The views they
 * answer point into the same characters, so these must outlive them.
 */
#include "formats/common/text/AsciiText.h"

#include <algorithm>

namespace CodecSupport {

namespace {

constexpr std::string_view whiteSpace = " \t\n\v\f\r";

char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

void skipWhiteSpace(std::string_view& text) {
  // Text of only white space gives npos, which min turns into its length; remove_prefix must not
  // go past the end.
  text.remove_prefix(std::min(text.find_first_not_of(whiteSpace), text.size()));
}

}  // namespace

bool equalsIgnoringCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, lower, lower);
}

bool startsWithIgnoringCase(std::string_view text, std::string_view start) {
  return equalsIgnoringCase(text.substr(0, start.size()), start);
}

std::optional<int> placeAmong(std::span<std::string_view const> words,
                              std::string_view word) {
  for (std::size_t i = 0; i < words.size(); ++i)
    if (equalsIgnoringCase(words[i], word)) return static_cast<int>(i);
  return std::nullopt;
}

std::string_view takeWord(std::string_view& text) {
  skipWhiteSpace(text);
  std::string_view const word = text.substr(0, text.find_first_of(whiteSpace));
  text.remove_prefix(word.size());
  return word;
}

std::string_view takeLine(std::string_view& text) {
  std::string_view const line = text.substr(0, text.find('\n'));
  // Also passes the line feed, which a last line may lack.
  text.remove_prefix(std::min(line.size() + 1, text.size()));
  return line;
}

std::string_view trimmed(std::string_view text) {
  skipWhiteSpace(text);
  // When nothing is left, npos + 1 wraps to 0 and the result is empty.
  return text.substr(0, text.find_last_not_of(whiteSpace) + 1);
}

std::string_view untilZero(std::string_view text) {
  return text.substr(0, text.find('\0'));
}

}  // namespace CodecSupport
