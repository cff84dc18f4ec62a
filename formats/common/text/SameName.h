#pragma once

#include "core/base/StringBuffer.h"

/// How formats compare the names of properties where `sameText` is too lenient for them.
namespace CodecSupport {

/// Equal texts of the same character width.
bool sameTextAndWidth(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);
/// The same character type and the same bytes, a terminator included.
bool sameTypeAndBytes(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);

}  // namespace CodecSupport
