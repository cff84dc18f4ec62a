#pragma once

#include "core/base/HeapOperators.h"
#include "core/image/ImageContextRep.h"

namespace Orvi {

/// A context that its image knows by number.
class ImageContextImp : public ImageContextRep, public HeapOperators {
 public:
  virtual void setId(unsigned int id) { id_ = id; }

 protected:
  unsigned int id_ = 0;
};

}  // namespace Orvi
