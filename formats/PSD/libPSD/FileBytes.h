#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "formats/common/io/ByteOrder.h"

namespace tenv::libPSD {

/// The numbers as they are written, each in the bytes of its type.
template <typename... Numbers>
std::vector<std::uint8_t> bigEndian(Numbers... numbers) {
  std::vector<std::uint8_t> bytes((sizeof numbers + ...));
  std::uint8_t* next = bytes.data();
  ((CodecSupport::storeBig<Numbers>(next, numbers), next += sizeof numbers), ...);
  return bytes;
}

/// A name as it is written: its length, at most 255 letters with blanks up to a multiple
/// of four bytes in all, and zeros up to a multiple of `padTo`.
inline std::string pascalString(std::string_view text, std::size_t padTo) {
  std::string stored(1, '\0');
  stored += text.substr(0, 255);
  if (!text.empty()) stored.resize((stored.size() + 3) / 4 * 4, ' ');
  stored[0] = static_cast<char>(stored.size() - 1);
  stored.resize((stored.size() + padTo - 1) / padTo * padTo);
  return stored;
}

}  // namespace tenv::libPSD
