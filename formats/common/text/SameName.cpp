#include "formats/common/text/SameName.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"

using Orvi::StringBuffer;

namespace CodecSupport {

namespace {

bool isNarrow(StringBuffer const& text) {
  return text.type() != StringBuffer::Utf16 && text.type() != StringBuffer::Wide;
}

}  // namespace

bool sameTextAndWidth(StringBuffer const& a, StringBuffer const& b) {
  return (isNarrow(a) ? isNarrow(b) : a.type() == b.type()) && sameText(a, b);
}

bool sameTypeAndBytes(StringBuffer const& a, StringBuffer const& b) {
  return a.type() == b.type() && std::equal(a.data(), a.data() + a.numDataBytes(),
                                            b.data(), b.data() + b.numDataBytes());
}

}  // namespace CodecSupport
