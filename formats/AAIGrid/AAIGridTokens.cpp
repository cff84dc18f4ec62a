/*
 * Cuts a text grid into words and turns words into numbers. Tokens keeps one block of the file and
 * refills it from the current position when the next word might run past its end; the words are
 * views into that block, so a refill invalidates them. The other functions keep no state: numberOf
 * and needsFloat both ask namesNonFinite first about words that aren't plain digits, and integerOf
 * suits the words for which needsFloat is false.
 */
#include "formats/AAIGrid/AAIGridTokens.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"

using FixedFields::isDigit;

namespace AAIGrid {

namespace {

constexpr std::int64_t blockBytes = 128 * 1024;
constexpr double infinity = std::numeric_limits<double>::infinity();
/// Older C libraries of Windows print "1.#INF00", "-1.#IND00" and "1.#QNAN0".
constexpr std::string_view oldMark = "1.#";

std::string_view withoutSign(std::string_view token) {
  return token.substr(token.starts_with('-') || token.starts_with('+'));
}

/// Most cells are a few digits with or without a point. Up to 15 of them and their power
/// of ten are exact as doubles, so that one division rounds as it should.
std::optional<double> shortDecimal(std::string_view digits) {
  static constexpr double powers[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6, 1e7,
                                      1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14};
  // The limit also keeps the index in bounds: of 15 characters with a point, at most 14 can follow
  // it, and the table ends at 1e14.
  if (digits.size() > std::size(powers)) return std::nullopt;
  std::int64_t whole = 0;
  std::size_t i = 0;
  auto const takeDigits = [&] {
    for (; i < digits.size() && isDigit(digits[i]); ++i)
      whole = whole * 10 + (digits[i] - '0');
  };
  takeDigits();
  if (i == digits.size()) return static_cast<double>(whole);
  if (digits[i++] != '.') return std::nullopt;
  // Counts characters that may not be digits; the check after takeDigits rejects those. For 12.50,
  // whole becomes 1250 and decimals 2, which gives 12.5.
  std::size_t const decimals = digits.size() - i;
  takeDigits();
  if (i < digits.size()) return std::nullopt;
  return static_cast<double>(whole) / powers[decimals];
}

double magnitudeOf(std::string_view digits) {
  if (auto const number = shortDecimal(digits)) return *number;
  std::size_t const first = digits.starts_with('.');
  if (first >= digits.size() || !isDigit(digits[first])) return 0;
  // The sign is already gone, so a minus found after a failure belongs to the exponent: 1e-999
  // gives 0, and 1e999 infinity.
  if (auto const number = CodecSupport::takeDouble(digits)) return *number;
  // Beyond what a double holds, one way or the other.
  return digits.find('-') == digits.npos ? infinity : 0;
}

}  // namespace

void Tokens::seek(std::int64_t position) {
  if (position >= blockStart_ && position - blockStart_ <= end_ - block_.data()) {
    next_ = block_.data() + (position - blockStart_);
    return;
  }
  // An empty block at the new place makes next() refill from there.
  blockStart_ = position;
  next_ = end_ = block_.data();
  holdsFileEnd_ = false;
}

bool Tokens::refill() {
  if (!holdsFileEnd_) {
    // Must come before the block changes. The unread tail is read again, so that a word cut by the
    // old end comes out whole.
    blockStart_ = position();
    std::int64_t bytes =
        std::clamp<std::int64_t>(file_.size() - blockStart_, 0, blockBytes);
    holdsFileEnd_ = bytes < blockBytes;
    block_.resize(static_cast<std::size_t>(bytes) + 1);
    if (!file_.readAt(blockStart_, {reinterpret_cast<std::uint8_t*>(block_.data()),
                                    block_.size() - 1}))
      bytes = 0;
    // After a failed read this blank is all there is, and next() reports it like the end of the
    // file.
    block_[static_cast<std::size_t>(bytes)] = ' ';
    next_ = block_.data();
    end_ = next_ + bytes;
  }
  return next_ < end_;
}

bool namesNonFinite(std::string_view token) {
  token = withoutSign(token);
  if (token.size() < 3) return false;
  if (FixedFields::isFloatChar(token[0])) return token.starts_with(oldMark);
  // Some C libraries print "nan(ind)".
  constexpr std::string_view names[] = {"nan", "inf", "infinity", "null"};
  return CodecSupport::placeAmong(names, token.substr(0, token.find('('))).has_value();
}

double numberOf(std::string_view token) {
  std::string_view digits = withoutSign(token);
  double magnitude = infinity;
  if (!namesNonFinite(token)) {
    magnitude = magnitudeOf(digits);
  } else {
    // -1.#IND00 leaves IND00 and becomes NaN, while 1.#INF00 leaves INF00 and becomes infinite.
    if (digits.starts_with(oldMark)) digits.remove_prefix(oldMark.size());
    if (!CodecSupport::startsWithIgnoringCase(digits, "inf"))
      return std::numeric_limits<double>::quiet_NaN();  // one pattern, to match the key
  }
  return token.starts_with('-') ? -magnitude : magnitude;
}

int integerOf(std::string_view token) {
  std::string_view const digits = withoutSign(token);
  // Nine digits can't overflow an int. The loop stops at the first other character, so -12.7 gives
  // -12.
  if (digits.size() > std::numeric_limits<int>::digits10)
    return CodecSupport::intOf(token);
  int number = 0;
  for (char const digit : digits) {
    if (!isDigit(digit)) break;
    number = number * 10 + (digit - '0');
  }
  return token.starts_with('-') ? -number : number;
}

bool needsFloat(std::string_view token) {
  std::string_view const digits = withoutSign(token);
  // An empty word leaves here too, which makes digits[0] below valid.
  if (digits.size() <= std::numeric_limits<int>::digits10 &&
      std::ranges::all_of(digits, isDigit))
    return false;
  if (hasCommaInNumber(token)) return true;
  if (token.find('.') != token.npos || namesNonFinite(token)) return true;
  if (!isDigit(digits[0])) return false;
  if (!CodecSupport::takeInt(token)) return true;
  // An exponent needs a digit after its optional sign: 12e3 takes a float, 12east doesn't.
  if (!token.starts_with('e') && !token.starts_with('E')) return false;
  std::string_view const exponent = withoutSign(token.substr(1));
  return !exponent.empty() && isDigit(exponent[0]);
}

bool hasCommaInNumber(std::string_view text) {
  // The last character is left out because text[i + 1] must exist. When no comma is found, npos
  // ends the loop, even for an empty text.
  for (std::size_t i = text.find(','); i < text.size() - 1; i = text.find(',', i + 1))
    if (isDigit(text[i + 1])) return true;
  return false;
}

}  // namespace AAIGrid
