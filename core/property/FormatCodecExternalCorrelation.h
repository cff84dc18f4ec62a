#pragma once

#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecExternalCorrelationInterface.h"

namespace Orvi {

/// A correlation kept in a side file. Codecs find it among properties by a dynamic cast.
class FormatCodecExternalCorrelation : public FormatCodecCorrelation,
                                       public FormatCodecExternalCorrelationInterface {
 public:
  FormatCodecPropertyInterface* clone() const override = 0;
};

}  // namespace Orvi
