#pragma once

#include <cstddef>
#include <span>
#include <string_view>

/// The texts that users see, of one codec in one language. A static object in the folder
/// of the codec makes them known; another language is another file with such an object:
///
///     constexpr TextTable::Text texts[] = {{101, "bmp"}, {104, "BMP"}};
///     TextTable const table("en", texts);
class TextTable {
 public:
  struct Text {
    unsigned int number;
    char const* text;  ///< UTF-8
  };

  /// `language` is like "en" or "pt_BR"; both stay the caller's. At least one text.
  TextTable(char const* language, std::span<Text const> texts);
  /// An external codec takes its texts along when it is unloaded.
  ~TextTable();
  TextTable(TextTable const&) = delete;
  TextTable& operator=(TextTable const&) = delete;

  /// The text in the language of a locale like "pt_BR.UTF-8", null when there is none.
  static char const* find(unsigned int number, std::string_view locale);

 private:
  std::string_view language_;
  std::span<Text const> texts_;
  unsigned int least_, most_;      // of their numbers
  mutable TextTable const* next_;  // under the list's lock
};
