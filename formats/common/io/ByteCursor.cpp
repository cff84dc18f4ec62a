/*
 * Checks each bound before `position_` changes, so that it stays within the bytes and `remaining`
 * can't wrap around.
 */
#include "formats/common/io/ByteCursor.h"

#include "formats/common/CodecSupport.h"

namespace CodecSupport {

std::span<std::uint8_t const> ByteCursor::take(std::uint64_t count) {
  // Adding a huge `count` from a file to `position_` could overflow; comparing it with the rest
  // can't.
  if (count > remaining()) failCorrupt();
  auto const taken = bytes_.subspan(position_, static_cast<std::size_t>(count));
  position_ += taken.size();
  return taken;
}

std::string_view ByteCursor::text(std::uint64_t count) {
  auto const taken = take(count);
  return {reinterpret_cast<char const*>(taken.data()), taken.size()};
}

void ByteCursor::seek(std::uint64_t position) {
  if (position > bytes_.size()) failCorrupt();
  position_ = static_cast<std::size_t>(position);
}

}  // namespace CodecSupport
