/*
 * Chooses the class that reads an image region in a given orientation: one for static images, four
 * for the directions over tiles. The caller owns the new object.
 */
#include "core/image/rows/RowComposer.h"

#include "core/image/rows/StaticImageRowComposer.h"
#include "core/image/rows/TiledRowComposerBottomUp.h"
#include "core/image/rows/TiledRowComposerLeftRight.h"
#include "core/image/rows/TiledRowComposerRightLeft.h"
#include "core/image/rows/TiledRowComposerTopDown.h"
#include "core/image/StaticImage.h"
#include "core/image/TiledImage.h"

namespace Orvi {

RowComposer::~RowComposer() = default;

RowProviderInterface* RowComposer::construct(ImageRep const* image, Size const& size,
                                             Offset const& offset,
                                             Orientation orientation) {
  auto const* const tiled = dynamic_cast<TiledImage const*>(image);
  // The cast to StaticImage is unchecked, so whatever isn't a TiledImage has to be one.
  if (!tiled)
    return new StaticImageRowComposer(static_cast<StaticImage const*>(image), size,
                                      offset, orientation);
  // Two choices make eight orientations: which line of the image comes first, and whether the
  // pixels within it are reversed. Turned left, for example, starts at the rightmost column and
  // takes its pixels in order, as startsAtEnd and mirrors decide for static images.
  switch (orientation) {
    case OrientationTopDown:
      return new TiledRowComposerTopDown(tiled, size, offset, RowForward);
    case OrientationMirrored:
      return new TiledRowComposerTopDown(tiled, size, offset, RowMirrored);
    case OrientationUpsideDown:
      return new TiledRowComposerBottomUp(tiled, size, offset, RowForward);
    case OrientationHalfTurn:
      return new TiledRowComposerBottomUp(tiled, size, offset, RowMirrored);
    case OrientationTransposed:
      return new TiledRowComposerLeftRight(tiled, size, offset, ColumnForward);
    case OrientationTurnedLeft:
      return new TiledRowComposerRightLeft(tiled, size, offset, ColumnForward);
    case OrientationTurnedRight:
      return new TiledRowComposerLeftRight(tiled, size, offset, ColumnMirrored);
    case OrientationTransverse:
      return new TiledRowComposerRightLeft(tiled, size, offset, ColumnMirrored);
  }
  return nullptr;
}

}  // namespace Orvi
