/*
 * Spells facsimile code words as strings of 0 and 1 and packs them at compile time into tables of
 * numbers. codesOf() joins the list of one colour with the long make-up codes that both colours
 * share, and codeOf() packs each word. A word's place in its list decides the run it stands for,
 * so the order of the strings must stay. The decoder turns the packed words round into tables that
 * it looks up by the next bits of the stream.
 */
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string_view>

/// The code words of ITU-T T.4.
namespace CCITT {

/// A code word: its bits are the lowest `length` of `code`, the first bit highest.
struct tableentry {
  // Zeros in front count: in black, "11" is a run of 2 and "011" a run of 4, though both pack to
  // the number 3.
  std::uint16_t length;
  std::uint16_t code;
  std::int16_t runlen;
};

// Shifts the bits in one by one, so "0111" gives length 4 and code 7. A word of more than 16 bits
// would lose its first ones.
constexpr tableentry codeOf(std::string_view bits, int runlen) {
  std::uint16_t code = 0;
  for (char const bit : bits) code = static_cast<std::uint16_t>(code << 1 | (bit == '1'));
  return {static_cast<std::uint16_t>(bits.size()), code,
          static_cast<std::int16_t>(runlen)};
}

constexpr int terminatingCodes = 64;  // runs 0 to 63
constexpr int makeUpCodes = 40;       // runs 64 to 2560 in steps of 64
constexpr int longestMakeUp = 2560;
/// A run more still fits an int.
constexpr int widestRow = std::numeric_limits<int>::max() - 2 * longestMakeUp;
// The decoder knows it by its eleven zeros alone, which is possible because no run code below
// starts with more than seven.
constexpr std::string_view endOfLine = "000000000001";

namespace detail {

constexpr std::string_view white[] = {
    "00110101", "000111", "0111", "1000", "1011", "1100", "1110", "1111", "10011",
    "10100", "00111", "01000", "001000", "000011", "110100", "110101", "101010", "101011",
    "0100111", "0001100", "0001000", "0010111", "0000011", "0000100", "0101000",
    "0101011", "0010011", "0100100", "0011000", "00000010", "00000011", "00011010",
    "00011011", "00010010", "00010011", "00010100", "00010101", "00010110", "00010111",
    "00101000", "00101001", "00101010", "00101011", "00101100", "00101101", "00000100",
    "00000101", "00001010", "00001011", "01010010", "01010011", "01010100", "01010101",
    "00100100", "00100101", "01011000", "01011001", "01011010", "01011011", "01001010",
    "01001011", "00110010", "00110011", "00110100",
    // Make-up codes up to 1728.
    "11011", "10010", "010111", "0110111", "00110110", "00110111", "01100100", "01100101",
    "01101000", "01100111", "011001100", "011001101", "011010010", "011010011",
    "011010100", "011010101", "011010110", "011010111", "011011000", "011011001",
    "011011010", "011011011", "010011000", "010011001", "010011010", "011000",
    "010011011"};

constexpr std::string_view black[] = {
    "0000110111", "010", "11", "10", "011", "0011", "0010", "00011", "000101", "000100",
    "0000100", "0000101", "0000111", "00000100", "00000111", "000011000", "0000010111",
    "0000011000", "0000001000", "00001100111", "00001101000", "00001101100",
    "00000110111", "00000101000", "00000010111", "00000011000", "000011001010",
    "000011001011", "000011001100", "000011001101", "000001101000", "000001101001",
    "000001101010", "000001101011", "000011010010", "000011010011", "000011010100",
    "000011010101", "000011010110", "000011010111", "000001101100", "000001101101",
    "000011011010", "000011011011", "000001010100", "000001010101", "000001010110",
    "000001010111", "000001100100", "000001100101", "000001010010", "000001010011",
    "000000100100", "000000110111", "000000111000", "000000100111", "000000101000",
    "000001011000", "000001011001", "000000101011", "000000101100", "000001011010",
    "000001100110", "000001100111",
    // Make-up codes up to 1728.
    "0000001111", "000011001000", "000011001001", "000001011011", "000000110011",
    "000000110100", "000000110101", "0000001101100", "0000001101101", "0000001001010",
    "0000001001011", "0000001001100", "0000001001101", "0000001110010", "0000001110011",
    "0000001110100", "0000001110101", "0000001110110", "0000001110111", "0000001010010",
    "0000001010011", "0000001010100", "0000001010101", "0000001011010", "0000001011011",
    "0000001100100", "0000001100101"};

/// Make-up codes from 1792 on, the same for both colours.
constexpr std::string_view extended[] = {
    "00000001000",  "00000001100",  "00000001101",  "000000010010", "000000010011",
    "000000010100", "000000010101", "000000010110", "000000010111", "000000011100",
    "000000011101", "000000011110", "000000011111"};

using Codes = std::array<tableentry, terminatingCodes + makeUpCodes>;

template <std::size_t count>
constexpr Codes codesOf(std::string_view const (&own)[count]) {
  // A word too many or too few in a colour's list stops the build here: 91 of its own and 13
  // shared ones make 104.
  static_assert(count + std::size(extended) == std::tuple_size_v<Codes>);
  Codes codes{};
  for (int i = 0; i < static_cast<int>(codes.size()); ++i) {
    auto const index = static_cast<std::size_t>(i);
    // Index 64 gives a run of 64, and index 91, the first of the shared codes, gives 28 * 64 =
    // 1792.
    int const runlen = i < terminatingCodes ? i : (i - terminatingCodes + 1) * 64;
    codes[index] = codeOf(index < count ? own[index] : extended[index - count], runlen);
  }
  return codes;
}

}  // namespace detail

/// By run up to 63; the make-up code of a longer run r is at 63 + r / 64.
inline constexpr detail::Codes TIFFFaxWhiteCodes = detail::codesOf(detail::white);
// A run of 200 takes the make-up code for 192, at 63 + 3 = 66, and then the terminating code for
// 8. A run of exactly 64 still needs the terminating code for 0.
inline constexpr detail::Codes TIFFFaxBlackCodes = detail::codesOf(detail::black);

/// Two-dimensional modes. Vertical ones by b1 - a1 + 3.
inline constexpr std::array<tableentry, 7> vcodes = {
    codeOf("0000011", 0), codeOf("000011", 0), codeOf("011", 0),    codeOf("1", 0),
    codeOf("010", 0),     codeOf("000010", 0), codeOf("0000010", 0)};
// Two runs follow it, the first in the current colour, coded with the tables above.
inline constexpr tableentry horizcode = codeOf("001", 0);
// Moves on to the reference row's next change but one and keeps the colour.
inline constexpr tableentry passcode = codeOf("0001", 0);

}  // namespace CCITT
