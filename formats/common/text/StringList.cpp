#include "formats/common/text/StringList.h"

#include <cstdlib>
#include <cstring>
#include <new>
#include <vector>

#include "formats/common/text/AsciiText.h"

namespace CodecSupport {

namespace {

std::vector<std::string> tokensOf(char const* text, char const* delimiters, int flags) {
  std::vector<std::string> tokens;
  while (*text) {
    std::string token;
    for (bool isQuoted = false; *text; ++text) {
      if (!isQuoted && std::strchr(delimiters, *text)) {
        ++text;
        break;
      }
      if (*text == '"' && (flags & StringList::HonourQuotes)) {
        isQuoted = !isQuoted;
        if (!(flags & StringList::KeepQuotes)) continue;
      } else if (isQuoted && *text == '\\' && (text[1] == '"' || text[1] == '\\')) {
        if (flags & StringList::KeepEscapes) token += '\\';
        ++text;
      }
      token += *text;
    }
    if (!token.empty() || (flags & StringList::KeepEmptyTokens))
      tokens.push_back(std::move(token));
  }
  return tokens;
}

}  // namespace

int StringList::compareString(char const* a, char const* b, bool caseSensitive) {
  if (caseSensitive) return std::strcmp(a, b);
  return !equalsIgnoringCase(a, b);
}

char** StringList::tokenizeString(char const* text, char const* delimiters, int flags) {
  try {
    std::vector<std::string> const tokens = tokensOf(text, delimiters, flags);
    std::unique_ptr<char*[], void (*)(char**)> list(new char*[tokens.size() + 1](),
                                                    destroyStrings);
    for (std::size_t i = 0; i < tokens.size(); ++i) {
      list[i] = makeString(tokens[i].c_str());
      if (!list[i]) return nullptr;
    }
    return list.release();
  } catch (std::bad_alloc const&) {
    return nullptr;
  }
}

int StringList::findString(char** list, char const* key, bool caseSensitive) {
  if (!list || !key) return -1;
  for (int i = 0; list[i]; ++i)
    if (compareString(list[i], key, caseSensitive) == 0) return i;
  return -1;
}

char* StringList::makeString(char const* text) { return ::strdup(text); }

void StringList::destroyStrings(char** list) {
  for (char** entry = list; entry && *entry; ++entry) std::free(*entry);
  delete[] list;
}

KeywordText::KeywordText(std::string text)
    : text_(std::move(text)),
      words_(StringList::tokenizeString(text_.c_str(), " \n\r\t", 0),
             StringList::destroyStrings) {}

bool KeywordText::has(char const* keyword) const {
  return StringList::findString(words_.get(), keyword, false) >= 0;
}

char const* KeywordText::value(char const* keyword) const {
  int const index = StringList::findString(words_.get(), keyword, false);
  return index < 0 ? nullptr : words_[index + 1];
}

std::size_t KeywordText::valueEnd(char const* keyword) const {
  char const* const wanted = value(keyword);
  std::size_t end = 0;
  for (char** word = words_.get(); wanted; ++word) {
    end = text_.find(*word, end) + std::strlen(*word);
    if (*word == wanted) break;
  }
  return end;
}

}  // namespace CodecSupport
