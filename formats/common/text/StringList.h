#pragma once

#include <cstddef>
#include <memory>
#include <string>

namespace CodecSupport {

/// Lists of texts as C has them: an array of pointers, ended by a null pointer.
class StringList {
 public:
  enum Flags : int {
    HonourQuotes = 1,
    KeepEmptyTokens = 2,
    KeepQuotes = 4,
    KeepEscapes = 8,
  };

  /// 0 for equal texts. With regard to case it orders them as strcmp does.
  static int compareString(char const* a, char const* b, bool caseSensitive);
  /// A new list for `destroyStrings`; null when memory runs out.
  static char** tokenizeString(char const* text, char const* delimiters, int flags);
  /// The index of the first such entry, or -1.
  static int findString(char** list, char const* key, bool caseSensitive);
  /// A copy for `free`; null when memory runs out.
  static char* makeString(char const* text);
  static void destroyStrings(char** list);
};

/// A header of keywords, each followed by its value, in any order, case and layout.
class KeywordText {
 public:
  /// It ends at a zero byte.
  explicit KeywordText(std::string text);

  bool has(char const* keyword) const;
  /// The word after the keyword's first occurrence, or null.
  char const* value(char const* keyword) const;
  /// Where in the text that word ends; 0 without one.
  std::size_t valueEnd(char const* keyword) const;

 private:
  std::string text_;
  std::unique_ptr<char*[], void (*)(char**)> words_;
};

}  // namespace CodecSupport
