#pragma once

#include "core/property/FormatCodecInclusivePropertySetInterface.h"

namespace Orvi {

class FormatCodecCorrelation;

/// Several correlations of one frame.
class FormatCodecCorrelationSet : public FormatCodecInclusivePropertySetInterface {
 public:
  /// The set's own member, or null when there is none at that index or it is no
  /// correlation.
  virtual FormatCodecCorrelation* getCorrelation(int index) const;

 protected:
  FormatCodecCorrelationSet();
  explicit FormatCodecCorrelationSet(int capacity);
  FormatCodecCorrelationSet(FormatCodecCorrelationSet const& other) = default;
};

}  // namespace Orvi
