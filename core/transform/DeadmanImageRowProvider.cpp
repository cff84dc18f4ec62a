/*
 * Reads rows from an image that it owns and deletes with itself. Size and rows come from the
 * reader, the data model from the image. Without a reader it acts as an empty source: no rows, an
 * empty size, not valid.
 */
#include "core/transform/DeadmanImageRowProvider.h"

#include "core/image/ImageRep.h"
#include "core/image/Internal.h"

namespace Orvi {

DeadmanImageRowProvider::DeadmanImageRowProvider(Image* image) : image_(image) {
  ImageRep const* const rep = image ? Internal::getRep(image) : nullptr;
  if (rep) reader_.reset(rep->read(rep->size(), Offset(0, 0)));
  // An image that can't be read is deleted at once, so dataModel() and getNextSpan() have nothing
  // to answer either.
  if (!reader_) image_.reset();
}

DeadmanImageRowProvider::DeadmanImageRowProvider(Image* image,
                                                 RowProviderInterface* reader)
    : image_(image), reader_(reader) {}

DeadmanImageRowProvider::~DeadmanImageRowProvider() = default;

void DeadmanImageRowProvider::getNextRow(DataBuffer& row) {
  // Without an image or a reader the buffer stays as it was.
  if (image_ && reader_) reader_->getNextRow(row);
}

int DeadmanImageRowProvider::rowsRemaining() {
  return reader_ ? reader_->rowsRemaining() : 0;
}

Size DeadmanImageRowProvider::size() const { return reader_ ? reader_->size() : Size(); }

DataModel const* DeadmanImageRowProvider::dataModel() const {
  return image_ ? Internal::getRep(image_.get())->dataModel() : nullptr;
}

bool DeadmanImageRowProvider::getNextSpan(int& firstColumn, int& numPixels) {
  return image_ && WholeRows::getNextSpan(firstColumn, numPixels);
}

int DeadmanImageRowProvider::bytesPerRow() const {
  return reader_ ? reader_->bytesPerRow() : 0;
}

bool DeadmanImageRowProvider::isValid() const { return reader_ && reader_->isValid(); }

}  // namespace Orvi
