#pragma once

#include "core/base/StringBuffer.h"
#include "formats/common/CodecProperty.h"
#include "formats/FAST/FASTCustomProperty.h"

/// The names of FAST properties.
class FASTLocal {
 public:
  /// Without texts for an unknown identifier.
  static CodecSupport::PropertyFacts factsOf(FASTCustomProperty::FASTPropertyId id);
  /// False, and `name` stays, for an unknown identifier.
  static bool getPropertyName(FASTCustomProperty::FASTPropertyId id,
                              Orvi::StringBuffer& name);
  static bool isPropertyName(FASTCustomProperty::FASTPropertyId id,
                             Orvi::StringBuffer const& name);
  /// Equal texts of the same character width.
  static bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);
};
