#include "core/transform/ReorientFilter.h"

#include <memory>
#include <utility>

#include "core/image/TiledImage.h"
#include "core/transform/BufferedRows.h"

namespace Orvi {

namespace {

std::unique_ptr<RowProviderInterface> upright(
    std::unique_ptr<RowProviderInterface> stored, Orientation orientation) {
  Size size = stored->size();
  if (orientation >= OrientationTransposed) std::swap(size.width, size.height);
  DataModel const* model = stored->dataModel();
  auto image = std::make_unique<TiledImage>();
  image->construct_temporary(size, model, ImagePixel(model->pixelType()),
                             DataModel::TileAutomatic);
  image->pasteOriented(stored.release(), Offset(0, 0), orientation);
  return std::make_unique<BufferedRows>(std::move(image), nullptr, OrientationTopDown);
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
