/*
 * Hands out the rows of an image that it keeps alive, together with the pixels under it. After
 * construction each call goes straight to the reader, which holds the position in the rows.
 */
#include "core/transform/BufferedRows.h"

#include <utility>

namespace Orvi {

// The members are initialised in the order of their declaration, so image_ is filled before
// reader_ is made from it. `image` is already empty by then.
BufferedRows::BufferedRows(std::unique_ptr<ImageRep> image,
                           std::unique_ptr<std::uint8_t[]> pixels,
                           Orientation orientation)
    : pixels_(std::move(pixels)),
      image_(std::move(image)),
      reader_(image_->read(image_->size(), Offset(0, 0), orientation)) {}

void BufferedRows::getNextRow(DataBuffer& row) { reader_->getNextRow(row); }
int BufferedRows::rowsRemaining() { return reader_->rowsRemaining(); }
Size BufferedRows::size() const { return reader_->size(); }
DataModel const* BufferedRows::dataModel() const { return reader_->dataModel(); }
bool BufferedRows::hasSpanInfo() const { return reader_->hasSpanInfo(); }
bool BufferedRows::getNextSpan(int& firstColumn, int& numPixels) {
  return reader_->getNextSpan(firstColumn, numPixels);
}
void BufferedRows::restartSpans() { reader_->restartSpans(); }
int BufferedRows::numSpans() { return reader_->numSpans(); }
int BufferedRows::bytesPerRow() const { return reader_->bytesPerRow(); }
bool BufferedRows::isValid() const { return reader_->isValid(); }

}  // namespace Orvi
