/*
 * Appends byte strings to one another in the order given, so a file can be written out in pieces.
 */
#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

namespace testsupport {

using Bytes = std::vector<std::uint8_t>;

inline Bytes joined(std::initializer_list<Bytes> parts) {
  Bytes all;
  for (Bytes const& part : parts)
    for (std::uint8_t const byte : part) all.push_back(byte);
  return all;
}

}  // namespace testsupport
