#pragma once

#include <memory>

#include "core/base/Offset.h"
#include "core/base/Size.h"
#include "core/image/ImageRep.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// A region of an image from its file, at the offered resolution that is nearest to
/// `target`. Null when the file has none, or the image has changed: then it is the image
/// that must be read.
std::unique_ptr<RowProviderInterface> readReduced(ImageRep const& image, Size const& size,
                                                  Offset const& offset,
                                                  Size const& target);

}  // namespace Orvi
