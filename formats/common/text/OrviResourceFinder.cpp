#include "formats/common/text/OrviResourceFinder.h"

#include <algorithm>
#include <iterator>
#include <string>

using Orvi::StringBuffer;

namespace {

constinit wchar_t resourceFilePath[2048] = {};
constinit Orvi::PropertyStringProviderInterface const* stringProvider = nullptr;

}  // namespace

void OrviResourceFinder::setResourceFilePath(wchar_t const* path) {
  std::wstring_view text = path ? path : L"";
  text = text.substr(0, std::size(resourceFilePath) - 1);
  *std::ranges::copy(text, resourceFilePath).out = L'\0';
}

void OrviResourceFinder::registerPropertyStringProvider(
    Orvi::PropertyStringProviderInterface const* provider) {
  stringProvider = provider;
}

bool OrviResourceFinder::formatLoadString(unsigned int number, StringBuffer& text) {
  if (stringProvider)
    return stringProvider->getString(StringBuffer(resourceFilePath), number, text);
  text = StringBuffer::fromUtf8(std::to_string(number));
  return true;
}
