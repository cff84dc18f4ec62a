/*
 * Copies numbers between raw bytes and values, swapping their bytes when the file's order isn't
 * that of the machine. `load` and `store` do the work on an unsigned integer of the same size, and
 * the little and big variants only fix the order.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <type_traits>

/// Numbers in the byte order of a file. `T` is an integer, float or double.
namespace CodecSupport {

namespace detail {
// The unsigned integer as wide as a number of `size` bytes. Sizes other than 1, 2 and 4 get 64
// bits, and `std::bit_cast` then rejects those that aren't 8.
template <std::size_t size>
using Bits = std::conditional_t<
    size == 1, std::uint8_t,
    std::conditional_t<size == 2, std::uint16_t,
                       std::conditional_t<size == 4, std::uint32_t, std::uint64_t>>>;

constexpr std::uint8_t swapped(std::uint8_t bits) { return bits; }
constexpr std::uint16_t swapped(std::uint16_t bits) { return __builtin_bswap16(bits); }
constexpr std::uint32_t swapped(std::uint32_t bits) { return __builtin_bswap32(bits); }
constexpr std::uint64_t swapped(std::uint64_t bits) { return __builtin_bswap64(bits); }
}  // namespace detail

template <typename T>
T load(void const* bytes, std::endian order) {
  detail::Bits<sizeof(T)> bits;
  // A copy, because `bytes` need not be aligned for `T`.
  std::memcpy(&bits, bytes, sizeof bits);
  // Swapped while still an integer: a float with its bytes in the wrong order could be a NaN,
  // whose bits may change when it is passed on.
  return std::bit_cast<T>(order == std::endian::native ? bits : detail::swapped(bits));
}

template <typename T>
void store(void* bytes, T value, std::endian order) {
  auto bits = std::bit_cast<detail::Bits<sizeof(T)>>(value);
  if (order != std::endian::native) bits = detail::swapped(bits);
  std::memcpy(bytes, &bits, sizeof bits);
}

template <typename T>
T loadLittle(void const* bytes) {
  return load<T>(bytes, std::endian::little);
}
template <typename T>
T loadBig(void const* bytes) {
  return load<T>(bytes, std::endian::big);
}
// `std::type_identity_t` keeps `T` from being deduced, so the caller has to name the width:
// `storeLittle<std::uint16_t>(to, 1)` writes the two bytes 1 and 0, not the four of an int.
template <typename T>
void storeLittle(void* bytes, std::type_identity_t<T> value) {
  store<T>(bytes, value, std::endian::little);
}
template <typename T>
void storeBig(void* bytes, std::type_identity_t<T> value) {
  store<T>(bytes, value, std::endian::big);
}

}  // namespace CodecSupport
