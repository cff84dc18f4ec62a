#include "formats/common/text/TextTable.h"

#include <unistd.h>

#include <algorithm>
#include <mutex>
#include <utility>

namespace {

// Tables come in while the library is loaded, in any order.
constinit TextTable const* firstTable = nullptr;
constinit pid_t process = 0;

/// Made for the first table, and so destroyed after the last.
std::mutex& listLock() {
  static std::mutex lock;
  return lock;
}

}  // namespace

TextTable::TextTable(char const* language, std::span<Text const> texts)
    : language_(language), texts_(texts) {
  auto const [least, most] = std::ranges::minmax(texts, {}, &Text::number);
  least_ = least.number;
  most_ = most.number;
  std::lock_guard const lock(listLock());
  if (!firstTable) process = ::getpid();
  next_ = std::exchange(firstTable, this);
}

TextTable::~TextTable() {
  // In a forked process, a thread that isn't there can have locked the list for ever.
  std::unique_lock lock(listLock(), std::defer_lock);
  if (::getpid() == process)
    lock.lock();
  else if (!lock.try_lock())
    return;
  TextTable const** link = &firstTable;
  while (*link != this) link = &(*link)->next_;
  *link = next_;
}

char const* TextTable::find(unsigned int number, std::string_view locale) {
  std::lock_guard const lock(listLock());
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
