#pragma once

#include "core/base/HeapOperators.h"
#include "core/image/context/ImageContextRep.h"

namespace Orvi {

/// A context that its image knows by number.
class ImageContextImp : public ImageContextRep, public HeapOperators {
 public:
  virtual void setId(unsigned int id) { id_ = id; }

 protected:
  static constexpr unsigned int unregistered = ~0u;
  unsigned int id_ = unregistered;
};

}  // namespace Orvi
