/*
 * Presents a client's pixel buffer as an image of a single tile. The construct form that takes a
 * buffer checks the layout and keeps the pointer; the other forms answer null. Pastes and blends
 * pass their rows through a PasteInput, then draw them into the buffer row by row, while reads are
 * left to a RowComposer. Contexts are listed by number, so that the image can detach those that
 * outlive it. The buffer stays the client's and is not freed here.
 */
#include "core/image/StaticImage.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "core/base/DataBuffer.h"
#include "core/blit/DeepColors.h"
#include "core/image/context/ThreadSafeContextImp.h"
#include "core/image/ImageConstructionException.h"
#include "core/image/ImageException.h"
#include "core/image/rows/PasteInput.h"
#include "core/image/rows/RowComposer.h"
#include "core/image/StaticBuffer.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

// Being noreturn, it lets the checks in construct follow one another without else branches.
[[noreturn]] void refuse(char const* text,
                         ImageConstructionException::ExceptionType type) {
  throw new ImageConstructionException(AsciiStringBuffer(text), type);
}

/// Tells a client's progress callback of every `interval + 1`th row.
class Progress {
 public:
  Progress(int rows, int interval) : rows_(rows), interval_(interval) {}

  /// False when the client wants to stop.
  bool report(int row) {
    // An interval of 1 tells of rows 1, 3, 5 and so on; an interval of 0 tells of each row.
    if (++passed_ <= interval_) return true;
    passed_ = 0;
    return tell(row);
  }
  // Reports the row count itself as the row, which marks the end. The answer no longer matters.
  void finish() { tell(rows_); }

  // 250 rows give 2, so every third row is told; 10000 rows give 100.
  static int usualInterval(int rows) { return rows <= 100 ? 1 : rows / 100; }

 private:
  bool tell(int row) {
    // The callback is looked up for each report, so one that is registered or removed midway takes
    // effect. Without one the work goes on.
    ORVISession& session = *ORVISession::Session();
    return !session.hasRegisteredCallback() ||
           session.progressCallback()->onProcessRow(row, rows_);
  }

  int rows_, interval_;
  int passed_ = 0;
};

/// Draws rows into a client's buffer, from `first` on, `step` bytes apart.
class RowWriter {
 public:
  // Keeps references to the input and the copier, so both have to outlive the writer. A negative
  // step draws upwards.
  RowWriter(RowProviderInterface& input, PixelCopier& copier, unsigned char* first,
            std::ptrdiff_t step, int column)
      : input_(input),
        copier_(copier),
        destination_(first),
        step_(step),
        column_(column),
        width_(input.size().width),
        row_(input.bytesPerRow()) {}

  void writeNext() {
    input_.getNextRow(row_);
    // With span info only the spans are drawn, and the buffer keeps its pixels between them. A
    // span that getNextSpan refuses is passed over.
    if (input_.hasSpanInfo()) {
      int start, count;
      for (int spans = input_.numSpans(); spans > 0; --spans)
        if (input_.getNextSpan(start, count)) draw(start, count);
    } else {
      draw(0, width_);
    }
    destination_ += step_;
  }

 private:
  void draw(int start, int count) {
    // The start counts in the input's row, and the image's column is added for the target: at
    // column 5, a span of 4 pixels from 3 goes to columns 8 to 11.
    copier_.copy(destination_, column_ + start, row_.dataPtr(), start, count);
  }

  RowProviderInterface& input_;
  PixelCopier& copier_;
  unsigned char* destination_;
  std::ptrdiff_t step_;
  int column_;
  int width_;
  DataBuffer row_;
};

std::unique_ptr<PixelCopier> copierFor(DataModel const& model, bool transparent,
                                       ImagePixel const& key) {
  std::unique_ptr<PixelCopier> copier;
  if (transparent)
    copier.reset(
        newDeepColorDrawing<DeepColorCopier, PixelCopier>(model.dataModelType()));
  // Used for opaque drawing, and also for transparent drawing where the model's type has no deep
  // colour copier.
  if (!copier) copier.reset(newPixelCopier(model.bitsPerPixel(), transparent, &key));
  return copier;
}

}  // namespace

StaticImage::StaticImage()
    : clearColor_(DataModelAttributes::PixelData1),
      contexts_(std::numeric_limits<int>::max()) {}

// Contexts belong to the clients that created them, so they are detached and not deleted. Each
// leaves the list first, so that the loop moves on to the next and ends when the list answers
// null.
StaticImage::~StaticImage() {
  while (auto* const context = static_cast<ThreadSafeContextImp*>(contexts_[0])) {
    contexts_.remove(context);
    context->detach();
  }
}

ImageRep* StaticImage::construct(ImageRep*) { return nullptr; }

ImageRep* StaticImage::construct(Size const&, DataModel const*, ImagePixel,
                                 DataModel::TileSize) {
  return nullptr;
}

ImageRep* StaticImage::construct(RowProviderInterface* input, int, DataModel::TileSize) {
  // The rows were handed over, so they are deleted although this form isn't supported.
  delete input;
  return nullptr;
}

ImageRep* StaticImage::construct(FileReadDescriptor&, DataModel::TileSize) {
  return nullptr;
}

ImageRep* StaticImage::construct(void* buffer, int numBytes, int bytesPerRow,
                                 Size const& size, DataModel const* model) {
  if (!buffer) refuse("TiledImage::construct", ImageConstructionException::NoSource);
  if (size.width < 1 || size.height < 1)
    refuse("TiledImage::construct", ImageConstructionException::InvalidSize);
  // Worked out in 64 bits, as the width times the bits of a pixel can exceed an int.
  std::int64_t const rowBits =
      std::int64_t(size.width) * DataModel::bitsPerPixel(model->bitsPerPixel());
  // Rounds up to whole bytes: 10 pixels of 1 bit need 2 bytes, 100 pixels of 24 bits need 300.
  if (bytesPerRow < (rowBits + 7) / 8)
    refuse(
        "TiledImage::construct:: The set row stride is insufficient for a row of data.",
        ImageConstructionException::RowTooShort);
  // The last row has to have its full stride too: 10 rows every 304 bytes need 3040 bytes, even if
  // the pixels of a row end at byte 300.
  if (std::int64_t(bytesPerRow) * size.height > numBytes)
    refuse("TiledImage::construct:: Allocated buffer is too small for the image",
           ImageConstructionException::NoRoom);
  // Nothing is stored before the checks have passed, so a refused buffer leaves the members as
  // they were.
  buffer_ = static_cast<unsigned char*>(buffer);
  size_ = size;
  bytesPerRow_ = bytesPerRow;
  // A copy, so the caller's model may go away after the call.
  model_.reset(model->clone());
  clearColor_ = ImagePixel(model_->pixelType());
  return this;
}

bool StaticImage::operator==(ImageRep const& other) const {
  auto const* const image = dynamic_cast<ImageImp const*>(&other);
  // Identity goes by id, not by content: images over the same buffer are different if their ids
  // are.
  return image && image->id() == id_;
}

Size StaticImage::size() const { return size_; }

int StaticImage::numTiles(int& tileRows, int& tileColumns) const {
  tileRows = tileColumns = 1;
  return 1;
}

Size StaticImage::tileSize() const {
  if (!model_) return {};
  // The width comes from the stride, padding included: 304 bytes of 24-bit pixels make 101
  // columns, though the image may be 100 wide. With 1-bit pixels a long stride can exceed an int,
  // hence the limit.
  std::int64_t const pixels =
      std::int64_t(bytesPerRow_) * 8 / DataModel::bitsPerPixel(model_->bitsPerPixel());
  return {
      static_cast<int>(std::min<std::int64_t>(pixels, std::numeric_limits<int>::max())),
      size_.height};
}

DataModel const* StaticImage::dataModel() const { return model_.get(); }

FileReadDescriptor* StaticImage::fileReadDescriptor() const { return nullptr; }

ImagePixel StaticImage::clearColor() const { return clearColor_; }

void StaticImage::setClearColor(ImagePixel color) {
  // The model has to be there already, so this can't be called before construct has succeeded.
  if (color.pixelType != model_->pixelType())
    throw new ImageException(AsciiStringBuffer("StaticImage::setClearColor"),
                             ImageException::WrongPixelType);
  clearColor_ = color;
}

bool StaticImage::isValid() const { return buffer_ != nullptr; }

// Changes go straight into the client's buffer and aren't tracked, so this stays false after a
// paste.
bool StaticImage::isModified() const { return false; }

bool StaticImage::usesUserBuffer() const { return true; }

void StaticImage::setDataModel(DataModel const& model) {
  // Only a model that fits the present bits per pixel is taken, because the buffer is neither
  // converted nor laid out anew.
  if (!model.isCompatibleDataSize(model_->bitsPerPixel()))
    throw new ImageException(AsciiStringBuffer("StaticImage::setDataModel"),
                             ImageException::IncompatibleModel);
  model_.reset(model.clone());
  // Only the type is changed to match the new model; the colour's value stays.
  clearColor_.pixelType = model_->pixelType();
}

void* StaticImage::getUserBuffer() { return buffer_; }

ImageContextRep* StaticImage::createContext(ImageContext::Access access, Size const& size,
                                            Offset const& offset, int cachedTiles) {
  requireInside(size, offset, "Image::createContext: Region Out Of Bounds");
  auto context =
      std::make_unique<ThreadSafeContextImp>(this, size, offset, access, cachedTiles);
  // The list holds a plain pointer under the number that unregisterContext takes later. The caller
  // becomes the owner with the release.
  context->setId(contexts_.add(context.get()));
  return context.release();
}

RowProviderInterface* StaticImage::read(Size const& size, Offset const& offset) const {
  return read(size, offset, OrientationTopDown);
}

RowProviderInterface* StaticImage::read(Size const& size, Offset const& offset,
                                        int orientation) const {
  requireInside(size, offset, "Image::read: Region Out Of Bounds");
  // The composer is given this image and not a copy of the pixels, so the buffer has to stay in
  // place while rows are read.
  return RowComposer::construct(this, size, offset,
                                static_cast<Orientation>(orientation));
}

void StaticImage::clear() {
  std::unique_ptr<PixelCopier> const copier(
      newPixelCopier(model_->bitsPerPixel(), false, nullptr));
  unsigned char* row = buffer_;
  // Draws just the image's width, so the bytes between the end of a row and the next stride keep
  // their content.
  for (int y = 0; y < size_.height; ++y, row += bytesPerRow_)
    copier->draw(row, 0, clearColor_, size_.width);
}

void StaticImage::paste(RowProviderInterface* rows, Offset const& offset,
                        bool transparent) {
  PasteInput input(rows, *model_, size_, OrientationTopDown, offset, "StaticImage::paste",
                   transparent);
  if (!input) return;
  // Opaque bits are never transparent here.
  transparent =
      input.hasKey() && model_->dataModelType() != DataModelAttributes::TypeBitonal;
  RowProviderInterface& source = *input.rows();
  int const numRows = source.rowsRemaining();
  Progress progress(numRows, Progress::usualInterval(numRows));
  int const width = source.size().width;
  // The product is formed in ptrdiff_t, since the offset into a large buffer can exceed an int.
  unsigned char* first = buffer_ + std::ptrdiff_t(input.offset().y) * bytesPerRow_;

  // A row is padded to 8 bytes: where it doesn't end on them, what follows in the
  // client's buffer would be overwritten.
  bool const straight =
      !transparent && !source.hasSpanInfo() && input.offset().x == 0 &&
      bytesPerRow_ % 8 == 0 && reinterpret_cast<std::uintptr_t>(buffer_) % 8 == 0 &&
      std::int64_t(width) * DataModel::bitsPerPixel(model_->bitsPerPixel()) % 64 == 0;
  // The input writes into the client's memory without a row in between. At 24 bits a pixel a width
  // of 8 makes 192 bits and qualifies, while 10 makes 240 and goes through the copier.
  if (straight) {
    StaticBuffer row(first, source.bytesPerRow());
    for (int y = 0; y < numRows; ++y, first += bytesPerRow_) {
      row.setDataPtr(first);
      source.getNextRow(row);
      // Stopping leaves the rows drawn so far in the buffer; nothing is rolled back.
      if (!progress.report(y)) return;
    }
  } else {
    auto const copier = copierFor(*model_, transparent, input.key());
    RowWriter writer(source, *copier, first, bytesPerRow_, input.offset().x);
    for (int y = 0; y < numRows; ++y) {
      writer.writeNext();
      if (!progress.report(y)) return;
    }
  }
  progress.finish();
}

void StaticImage::bottomUpPaste(RowProviderInterface* rows, Offset const& offset,
                                bool transparent) {
  // From the bottom up the image is one that is upside down, so the input is clipped as
  // it is.
  PasteInput input(rows, *model_, size_, OrientationTopDown, offset, "StaticImage::paste",
                   transparent);
  if (!input) return;
  // Opaque bits are never transparent here.
  transparent =
      input.hasKey() && model_->dataModelType() != DataModelAttributes::TypeBitonal;
  RowProviderInterface& source = *input.rows();
  int const numRows = source.size().height;
  Progress progress(numRows, Progress::usualInterval(numRows));
  auto const copier = copierFor(*model_, transparent, input.key());
  // The first input row lands lowest and the later ones above it: in an image of 100 rows with an
  // offset of 10, they go to rows 89, 88, 87 and on.
  RowWriter writer(
      source, *copier,
      buffer_ + std::ptrdiff_t(size_.height - 1 - input.offset().y) * bytesPerRow_,
      -std::ptrdiff_t(bytesPerRow_), input.offset().x);
  for (int y = 0; y < numRows; ++y) {
    // The client is asked before the row is drawn, so the row it stops at stays untouched.
    if (!progress.report(y)) return;
    writer.writeNext();
  }
}

void StaticImage::blend(RowProviderInterface* rows, Offset const& offset, int blendValue,
                        bool transparent) {
  if (model_->dataModelType() != DataModelAttributes::TypeRgb) {
    // The rows aren't in a PasteInput yet, so they have to be deleted by hand before the throw.
    delete rows;
    throw new ImageException(AsciiStringBuffer("StaticImage:blend"),
                             ImageException::NotRgb);
  }
  PasteInput input(rows, *model_, size_, OrientationTopDown, offset, "StaticImage::blend",
                   transparent);
  if (!input) return;
  RowProviderInterface& source = *input.rows();
  int const numRows = source.rowsRemaining();
  // An interval of 0 reports each row, unlike paste, which thins its reports out.
  Progress progress(numRows, 0);
  std::unique_ptr<PixelCopier> const copier(
      newPixelBlender(blendValue, input.hasKey(), &input.key()));
  RowWriter writer(source, *copier,
                   buffer_ + std::ptrdiff_t(input.offset().y) * bytesPerRow_,
                   bytesPerRow_, input.offset().x);
  for (int y = 0; y < numRows; ++y) {
    writer.writeNext();
    if (!progress.report(y)) return;
  }
  progress.finish();
}

// Turns the input by a quarter, so that its rows are drawn as columns from left to right. It makes
// no progress reports and so can't be stopped by the client.
void StaticImage::columnarPaste(RowProviderInterface* rows, Offset const& offset) {
  PasteInput input(rows, *model_, size_, OrientationTurnedRight, offset,
                   "StaticImage::paste");
  if (!input) return;
  RowProviderInterface& source = *input.rows();
  std::unique_ptr<PixelCopier> const copier(
      newPixelCopier(model_->bitsPerPixel(), false, nullptr));
  DataBuffer row(source.bytesPerRow());
  Size const size = source.size();
  // The input's width is a height here. A row of 4 pixels at offset 2 has its bottom at 5, so
  // pixel 0 goes to row 5 and pixel 3 to row 2.
  int const bottom = input.offset().y + size.width - 1;
  for (int x = input.offset().x, end = x + size.height; x < end; ++x) {
    source.getNextRow(row);
    // These values cover the whole row and hold where there is no span info; otherwise getNextSpan
    // replaces them.
    int start = 0, count = size.width;
    for (int spans = source.numSpans(); spans > 0; --spans) {
      if (source.hasSpanInfo() && !source.getNextSpan(start, count)) break;
      // The row's first pixel comes to lie at the bottom.
      for (int i = start; i < start + count; ++i)
        copier->copy(buffer_ + std::ptrdiff_t(bottom - i) * bytesPerRow_, x,
                     row.dataPtr(), i, 1);
    }
  }
}

void StaticImage::addReactor(ImageReactorInterface*) {
  // Writes here notify nobody, so registering is refused outright instead of being ignored.
  throw new ImageException(AsciiStringBuffer("StaticImage::addReactor"),
                           ImageException::NoReactors);
}

void StaticImage::removeReactor(ImageReactorInterface*) {
  throw new ImageException(AsciiStringBuffer("StaticImage::removeReactor"),
                           ImageException::NoReactors);
}

bool StaticImage::disablePerTileLocking(bool) { return false; }

unsigned int StaticImage::id() const { return id_; }

void StaticImage::setId(unsigned int id) { id_ = id; }

// Once removed, a context is no longer detached by the destructor.
void StaticImage::unregisterContext(unsigned int contextId) {
  contexts_.remove(contextId);
}

}  // namespace Orvi
