/*
 * Turns rows by storing them as an image and reading that image in the wanted orientation.
 * `Orient` then only passes on the rows of this buffer and counts them; the upright orientation
 * does without the buffer.
 */
#include "core/transform/Orient.h"

#include <cstdint>
#include <memory>
#include <utility>

#include "core/image/StaticImage.h"
#include "core/image/TiledImage.h"
#include "core/pipeline/RowsWithSource.h"
#include "core/transform/FillWholly.h"
#include "core/transform/ShearParts.h"

namespace Orvi {

namespace {

std::unique_ptr<RowProviderInterface> oriented(
    std::unique_ptr<RowProviderInterface> upright, Orientation orientation) {
  Size const size = upright->size();
  DataModel const* model = upright->dataModel();
  int tileWidth = 0;
  int tileHeight = 0;
  DataModel::tileSize(model->defaultTileSize(), tileWidth, tileHeight);

  std::pair<std::unique_ptr<std::uint8_t[]>, std::unique_ptr<ImageRep>> buffer;
  auto& [pixels, image] = buffer;
  // Up to two tiles each way, one plain block holds the image: with tiles of 256 x 256 that is up
  // to 512 x 512. Larger ones go to a temporary tiled image.
  if (size.width <= 2 * tileWidth && size.height <= 2 * tileHeight) {
    int const bytesPerRow = upright->bytesPerRow();
    int const numBytes = bytesPerRow * size.height;
    pixels.reset(new std::uint8_t[numBytes]());
    image = std::make_unique<StaticImage>();
    image->construct(pixels.get(), numBytes, bytesPerRow, size, model);
  } else {
    auto tiled = std::make_unique<TiledImage>();
    tiled->construct_temporary(size, model, ImagePixel(model->pixelType()),
                               DataModel::TileAutomatic);
    image = std::move(tiled);
  }
  fillWholly(std::move(upright), [&](RowProviderInterface* input) {
    buffer.second->paste(input, Offset(0, 0), false);
  });
  std::unique_ptr<RowProviderInterface> rows(
      image->read(size, Offset(0, 0), orientation));
  // The rows come from the image, and a static image is built on `pixels`, so all travel together.
  // The pair destroys its second member first, so the image goes before its pixels.
  return std::unique_ptr<RowProviderInterface>(
      new RowsWithSource(std::move(buffer), std::move(rows)));
}

}  // namespace

Orient::Orient(RowProviderInterface* input, Orientation orientation) {
  if (orientation != OrientationTopDown)
    input = oriented(std::unique_ptr<RowProviderInterface>(input), orientation).release();
  connectInput(input);
  rowsRemaining_ = input->rowsRemaining();
  init(input->size());
}

void Orient::getNextRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  --rowsRemaining_;
}

int Orient::rowsRemaining() { return rowsRemaining_; }

RowProviderInterface* orient(RowProviderInterface* input, Orientation orientation,
                             ImagePixel& fill) {
  if (orientation == OrientationTopDown) return input;
  // Has to come first: the constructor below takes the input over and uses up its rows.
  convertFill(*input, fill);
  return new Orient(input, orientation);
}

}  // namespace Orvi
