#include "formats/common/text/TextTable.h"

#include <algorithm>

namespace {

// Tables come in while the library is loaded, in any order.
constinit TextTable const* firstTable = nullptr;

}  // namespace

TextTable::TextTable(char const* language, std::span<Text const> texts)
    : language_(language), texts_(texts), next_(firstTable) {
  auto const [least, most] = std::ranges::minmax(texts, {}, &Text::number);
  least_ = least.number;
  most_ = most.number;
  firstTable = this;
}

char const* TextTable::find(unsigned int number, std::string_view locale) {
  // From "pt_BR.UTF-8" to "pt_BR" to "pt".
  for (char const cut : {'.', '_'}) {
    locale = locale.substr(0, locale.rfind(cut));
    for (TextTable const* table = firstTable; table; table = table->next_) {
      // Lists of properties ask for hundreds of texts, and most tables are of others.
      if (number < table->least_ || number > table->most_ || table->language_ != locale)
        continue;
      auto const text = std::ranges::find(table->texts_, number, &Text::number);
      if (text != table->texts_.end()) return text->text;
    }
  }
  return nullptr;
}
