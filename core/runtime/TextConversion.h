#pragma once

#include "core/base/StringBuffer.h"

namespace Orvi {

/// Converts between UTF-8, UTF-16 and UTF-32, strictly: answers false and leaves `to`
/// unchanged for surrogates, overlong forms, cut-off units and values above 10FFFF.
bool convertText(StringBuffer const& from, StringBuffer& to,
                 StringBuffer::CharacterType toType);

}  // namespace Orvi
