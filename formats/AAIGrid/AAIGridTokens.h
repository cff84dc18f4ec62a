#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "formats/common/io/FormatStreamIo.h"
#include "formats/common/text/FixedFields.h"
#include "formats/common/text/StringList.h"

namespace AAIGrid {

class Utility : public CodecSupport::StringList {};

/// The words of a file, found in place in large blocks of it.
class Tokens {
 public:
  static constexpr int longestToken = 498;

  /// `file` stays the caller's, and may be opened later.
  explicit Tokens(FormatStreamIo const& file) : file_(file) {}

  void seek(std::int64_t position);
  std::int64_t position() const { return blockStart_ + (next_ - block_.data()); }

  /// Valid until the next call. Empty at the end of the file, and for one too long.
  std::string_view next() {
    for (;; ++next_) {
      if (end_ - next_ <= longestToken && !refill()) return {};
      if (!FixedFields::isSpace(*next_)) break;
    }
    char const* const start = next_;
    char const* stop = start + 1;
    while (!FixedFields::isSpace(*stop)) ++stop;  // a blank follows the block
    if (stop - start > longestToken) return {};
    next_ = stop;
    return {start, static_cast<std::size_t>(stop - start)};
  }

 private:
  /// False when nothing is left.
  bool refill();

  FormatStreamIo const& file_;
  std::vector<char> block_;
  std::int64_t blockStart_ = 0;
  char const* next_ = nullptr;
  char const* end_ = nullptr;
  bool holdsFileEnd_ = false;
};

/// Whether the word is "nan" or "inf" in one of their spellings. "null" is NaN too.
bool namesNonFinite(std::string_view token);
/// The number that the word begins with, also an infinite one or NaN; 0 without one.
double numberOf(std::string_view token);
/// The whole number that it begins with; 0 without one.
int integerOf(std::string_view token);
/// Whether `integerOf` would lose something of it.
bool needsFloat(std::string_view token);
/// Whether a digit follows a comma: that is another country's decimal point, or stands
/// between two numbers without a blank.
bool hasCommaInNumber(std::string_view text);

}  // namespace AAIGrid
