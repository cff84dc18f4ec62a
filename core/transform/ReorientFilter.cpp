/*
 * Delivers the rows of an input turned upright. Unless the orientation is OrientationTopDown, the
 * constructor pastes the whole input into a temporary tiled image and connects the rows of that
 * image instead, so getNextRow and rowsRemaining only pass calls on to whichever input was
 * connected.
 */
#include "core/transform/ReorientFilter.h"

#include <memory>
#include <utility>

#include "core/image/TiledImage.h"
#include "core/pipeline/RowsWithSource.h"
#include "core/transform/FillWholly.h"

namespace Orvi {

namespace {

std::unique_ptr<RowProviderInterface> upright(
    std::unique_ptr<RowProviderInterface> stored, Orientation orientation) {
  Size size = stored->size();
  // This relies on the order of the enum: orientations from OrientationTransposed on swap the
  // axes, so 300 x 200 stored pixels need an image of 200 x 300.
  if (orientation >= OrientationTransposed) std::swap(size.width, size.height);
  DataModel const* model = stored->dataModel();
  auto image = std::make_unique<TiledImage>();
  image->construct_temporary(size, model, ImagePixel(model->pixelType()),
                             DataModel::TileAutomatic);
  fillWholly(std::move(stored), [&](RowProviderInterface* input) {
    image->pasteOriented(input, Offset(0, 0), orientation);
  });
  std::unique_ptr<RowProviderInterface> rows(image->read(size, Offset(0, 0)));
  // The rows come out of the image, so both are handed on together.
  return std::unique_ptr<RowProviderInterface>(
      new RowsWithSource(std::move(image), std::move(rows)));
}

}  // namespace

ReorientFilter::ReorientFilter(RowProviderInterface* input, Orientation orientation) {
  if (orientation != OrientationTopDown)
    input = upright(std::unique_ptr<RowProviderInterface>(input), orientation).release();
  connectInput(input);
  init(input->size());
}

void ReorientFilter::getNextRow(DataBuffer& row) { input(0)->getNextRow(row); }

int ReorientFilter::rowsRemaining() { return input(0)->rowsRemaining(); }

}  // namespace Orvi
