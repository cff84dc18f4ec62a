/*
 * Gives image implementations one shared bounds check, which throws by pointer, so a handler
 * catches an ImageException* and has to delete it.
 */
#include "core/image/ImageImp.h"

#include "core/image/ImageException.h"
#include "core/image/rows/InputClipFilter.h"

namespace Orvi {

void ImageImp::requireInside(Size const& size, Offset const& offset,
                             char const* refusal) const {
  if (!InputClipFilter::contained(this->size(), size, offset))
    throw new ImageException(AsciiStringBuffer(refusal),
                             ImageException::RegionOutOfBounds);
}

}  // namespace Orvi
