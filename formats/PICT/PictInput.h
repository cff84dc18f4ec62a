#pragma once

#include <cstdint>
#include <span>

#include "formats/PICT/PictRecords.h"

namespace Pict {

/// The ImageException that ends the interpretation of a picture.
[[noreturn]] void failCorrupted();

/// Walks bytes of a picture. What would pass their end throws like `failCorrupted`.
class Input {
 public:
  explicit Input(std::span<std::uint8_t const> bytes) : bytes_(bytes) {}

  std::size_t position() const { return position_; }
  std::size_t size() const { return bytes_.size(); }
  bool hasEnded() const { return position_ == bytes_.size(); }

  std::span<std::uint8_t const> read_n(std::int64_t count) {
    if (count < 0 || static_cast<std::uint64_t>(count) > bytes_.size() - position_)
      failCorrupted();
    position_ += count;
    return bytes_.subspan(position_ - count, count);
  }
  std::uint8_t read_byte() { return read_n(1)[0]; }
  std::uint16_t read_word();
  std::uint32_t read_long();
  Rect read_rect();
  RGBColour read_rgb();
  pixMap read_pixmap();
  std::vector<RGBColour> read_colour_table();
  /// 1 or 2; 0 for what is no known version.
  int read_version();

  void skip(std::int64_t count) { read_n(count); }
  void skip_text() { skip(read_byte()); }
  /// Their size counts itself.
  void skip_poly_or_region() { skip(read_word() - 2); }

 private:
  std::span<std::uint8_t const> bytes_;
  std::size_t position_ = 0;
};

}  // namespace Pict
