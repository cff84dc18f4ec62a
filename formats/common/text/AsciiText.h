#pragma once

#include <optional>
#include <span>
#include <string_view>

/// Words of headers, whatever the host's locale.
namespace CodecSupport {

bool equalsIgnoringCase(std::string_view a, std::string_view b);
bool startsWithIgnoringCase(std::string_view text, std::string_view start);
/// The place of the first of `words` that equals `word` but for case.
std::optional<int> placeAmong(std::span<std::string_view const> words,
                              std::string_view word);

/// Reads a word after white space, as scanf does, and moves `text` past it. Empty when
/// there is none.
std::string_view takeWord(std::string_view& text);
/// What comes before the next line feed; moves `text` past that.
std::string_view takeLine(std::string_view& text);
/// Without white space at both ends.
std::string_view trimmed(std::string_view text);
/// Up to the first zero byte.
std::string_view untilZero(std::string_view text);

}  // namespace CodecSupport
