#pragma once

#include "core/base/BoundingBox.h"
#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Point2d.h"
#include "core/base/Size.h"
#include "core/base/Vector2d.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

class Image;

/// The image through any affine mapping, by nearest neighbour, as new rows of the size
/// `output`. In the output's pixels its corner lies at `origin`, its whole top edge along
/// `xAxis` and its whole left edge along `yAxis`. Around it lies its clear colour.
///
/// Packed and deep RGB come out as 8-bit RGBA, everything else in the image's own model;
/// a client's colour model becomes one of the library's unless `rawData` is set. Null
/// when there is no image, or the output is empty.
RowProviderInterface* applyAffine(Image const* image, Size const& output,
                                  Point2d const& origin, Vector2d const& xAxis,
                                  Vector2d const& yAxis, bool rawData);

/// Shows a region of the image only, and around it `outside`: a pixel of the image's
/// model, or 8-bit RGBA. With `needsAlpha` RGB without alpha becomes RGBA too.
RowProviderInterface* applyAffine(Image const* image, BoundingBox const& region,
                                  ImagePixel const& outside, Size const& output,
                                  Point2d const& origin, Vector2d const& xAxis,
                                  Vector2d const& yAxis, bool rawData,
                                  bool needsAlpha = false);

/// Rows of a client's own colour model in the first of the library's models that it
/// converts to; other rows as they are. The answer owns the input.
RowProviderInterface* convertIfNeeded(RowProviderInterface* input);

/// Pastes rows that arrive last first; the offset's y counts from the bottom. For images
/// over a client's buffer only: otherwise false, and the rows are still the caller's.
bool bufferedImageBottomUpPaste(Image* image, RowProviderInterface* rows,
                                Offset const& offset, bool transparent);

}  // namespace Orvi
