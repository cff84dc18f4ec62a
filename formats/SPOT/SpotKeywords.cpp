/*
 * Looks up keywords by scanning the text anew at every call, with nothing cached. The typed
 * getters and `word` all go through `find` and then read a value from the start of what it
 * returns. Results are views into the caller's text.
 */
#include "formats/SPOT/SpotKeywords.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"

bool SpotKeywords::GetStringAsString(std::string_view key,
                                     std::string_view& value) const {
  auto rest = find(key);
  if (!rest) return false;
  if (std::string_view const found = CodecSupport::takeWord(*rest); !found.empty())
    value = found;
  return true;
}

bool SpotKeywords::GetStringAsLong(std::string_view key, std::int64_t& value) const {
  auto rest = find(key);
  if (!rest) return false;
  // Longer than any file, and still short enough to be added up.
  constexpr double longest = 0x1p53;
  // Numbers beyond an int are read as doubles: 3000000000 is kept, and 1e300 is clamped to 2^53
  // because casting it directly would be undefined. Smaller values that takeInt refuses leave
  // `value` alone.
  if (auto const number = CodecSupport::takeInt(*rest))
    value = *number;
  else if (double const large = CodecSupport::doubleOf(*rest); std::fabs(large) > INT_MAX)
    value = static_cast<std::int64_t>(std::clamp(large, -longest, longest));
  return true;
}

bool SpotKeywords::GetStringAsDouble(std::string_view key, double& value) const {
  auto const rest = find(key);
  if (rest) value = CodecSupport::decimalOf(*rest).value_or(value);
  return rest.has_value();
}

std::string_view SpotKeywords::word(std::string_view key) const {
  std::string_view value;
  GetStringAsString(key, value);
  return value;
}

std::optional<std::string_view> SpotKeywords::find(std::string_view key) const {
  auto const after = [&](std::string_view text, std::size_t place) {
    // Skips the keyword and its separator, but stops at the end when the text ends with the
    // keyword.
    return text.substr(std::min(place + key.size() + 1, text.size()));
  };
  for (std::string_view rest = text_; !rest.empty(); CodecSupport::takeLine(rest)) {
    // Only the beginning is compared, so a longer keyword on an earlier line matches too.
    if (CodecSupport::startsWithIgnoringCase(rest, key)) return after(rest, 0);
    // In a last line without a line feed, the exact keyword is found anywhere.
    if (rest.find('\n') == rest.npos)
      if (std::size_t const place = rest.find(key); place != rest.npos)
        return after(rest, place);
  }
  return std::nullopt;
}
