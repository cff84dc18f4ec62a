#pragma once

#include "core/base/HeapOperators.h"
#include "core/image/ImageRep.h"

namespace Orvi {

/// What every implementation of an image is: listed by the session under its id.
class ImageImp : public ImageRep, public HeapOperators {
 public:
  virtual unsigned int id() const = 0;
  virtual void setId(unsigned int id) = 0;
  virtual void unregisterContext(unsigned int contextId) = 0;
  /// Each input row becomes a column of the image.
  virtual void columnarPaste(RowProviderInterface* input, Offset const& offset) = 0;

 protected:
  /// Throws `refusal` unless the region lies inside the image.
  void requireInside(Size const& size, Offset const& offset, char const* refusal) const;
};

}  // namespace Orvi
