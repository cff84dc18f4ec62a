#pragma once

#include "core/base/StringBuffer.h"

namespace Orvi {

/// Knows the texts that codecs show to users.
class PropertyStringProviderInterface {
 public:
  virtual ~PropertyStringProviderInterface() = default;
  /// Answers whether it knows the number.
  virtual bool getString(StringBuffer const& resourceFile, unsigned int number,
                         StringBuffer& text) const = 0;
};

}  // namespace Orvi
