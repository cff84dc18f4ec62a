#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// The keyword lines of a header, rotation or projection file. A keyword matches the
/// first line that begins with it, in any case, and one character parts it from its
/// value, which may stand on a later line.
class SpotKeywords {
 public:
  /// The text stays the caller's.
  explicit SpotKeywords(std::string_view text) : text_(text) {}

  // Each answers whether the keyword is there. `value` stays unless it can be read.
  bool GetStringAsString(std::string_view key, std::string_view& value) const;
  bool GetStringAsLong(std::string_view key, std::int64_t& value) const;
  bool GetStringAsDouble(std::string_view key, double& value) const;

  /// The word of that keyword; empty without one.
  std::string_view word(std::string_view key) const;
  /// All the text from the keyword's value on.
  std::optional<std::string_view> find(std::string_view key) const;

 private:
  std::string_view text_;
};
