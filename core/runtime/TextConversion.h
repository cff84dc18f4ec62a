#pragma once

#include "core/base/StringBuffer.h"

namespace Orvi {

/// Names of files can hold bytes that are no UTF-8. Kept, they become lone surrogates in
/// wide text, and bytes again on the way back.
enum class StrayBytes { Refused, Kept };

/// Converts between UTF-8, UTF-16 and UTF-32, strictly: answers false and leaves `to`
/// unchanged for surrogates, overlong forms, cut-off units and values above 10FFFF.
bool convertText(StringBuffer const& from, StringBuffer& to,
                 StringBuffer::CharacterType toType,
                 StrayBytes strayBytes = StrayBytes::Refused);

}  // namespace Orvi
