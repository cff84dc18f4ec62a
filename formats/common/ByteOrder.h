/*
 * Converts between numbers and bytes with shifts alone, so neither the byte order of the machine
 * nor the alignment of the address matters. load() and store() mirror each other, and the four
 * short forms fix the order.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <type_traits>

/// Numbers in the byte order of a file. `T` is an integer, float or double.
namespace CodecSupport {

namespace detail {
template <std::size_t size>
using Bits = std::conditional_t<
    size == 1, std::uint8_t,
    std::conditional_t<size == 2, std::uint16_t,
                       std::conditional_t<size == 4, std::uint32_t, std::uint64_t>>>;
}  // namespace detail

template <typename T>
T load(void const* bytes, std::endian order) {
  detail::Bits<sizeof(T)> bits = 0;
  auto const* from = static_cast<std::uint8_t const*>(bytes);
  for (std::size_t i = 0; i < sizeof(T); ++i) {
    // The bytes 0x12 0x34 read as 16 bits get the shifts 0 and 8 in little order, giving 0x3412,
    // and 8 and 0 in big order, giving 0x1234.
    std::size_t const shift = 8 * (order == std::endian::little ? i : sizeof(T) - 1 - i);
    // Widening to 64 bits comes first: a plain byte would become an int, too narrow for the shifts
    // of up to 56.
    bits = static_cast<detail::Bits<sizeof(T)>>(bits | std::uint64_t{from[i]} << shift);
  }
  return std::bit_cast<T>(bits);
}

template <typename T>
void store(void* bytes, T value, std::endian order) {
  auto const bits = std::bit_cast<detail::Bits<sizeof(T)>>(value);
  auto* to = static_cast<std::uint8_t*>(bytes);
  for (std::size_t i = 0; i < sizeof(T); ++i) {
    std::size_t const shift = 8 * (order == std::endian::little ? i : sizeof(T) - 1 - i);
    to[i] = static_cast<std::uint8_t>(bits >> shift);
  }
}

template <typename T>
T loadLittle(void const* bytes) {
  return load<T>(bytes, std::endian::little);
}
template <typename T>
T loadBig(void const* bytes) {
  return load<T>(bytes, std::endian::big);
}
// The value doesn't take part in deducing `T`, so a call must name the type and with it the number
// of bytes written.
template <typename T>
void storeLittle(void* bytes, std::type_identity_t<T> value) {
  store<T>(bytes, value, std::endian::little);
}
template <typename T>
void storeBig(void* bytes, std::type_identity_t<T> value) {
  store<T>(bytes, value, std::endian::big);
}

}  // namespace CodecSupport
