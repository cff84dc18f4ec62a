/*
 * Makes, copies and gives up the implementation that an image handle points to. A new one is
 * constructed first, then listed with the session, and only then stored in the handle. Tiled and
 * null images are copied by kind, while a client's buffer is read into tiles by the copy
 * constructor and refused by assignment. Assignment and destruction both give up the old
 * implementation through replace.
 */
#include "core/image/Image.h"

#include <memory>

#include "core/base/ORVIException.h"
#include "core/image/ImageConstructionException.h"
#include "core/image/ImageException.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/image/NullImageImp.h"
#include "core/image/StaticImage.h"
#include "core/image/TiledImage.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

/// Lists the image with the session, which numbers it.
ImageRep* listed(std::unique_ptr<ImageRep> rep) {
  // The pointer lets go only after the listing, so that an implementation is deleted when
  // appendImage throws.
  ORVISession::Session()->appendImage(rep.get());
  return rep.release();
}

template <typename Implementation, typename... Arguments>
ImageRep* construct(Arguments&&... arguments) {
  // Owned before construct runs: when that throws, the half-built implementation is deleted and
  // the session has never seen it.
  auto rep = std::make_unique<Implementation>();
  rep->construct(std::forward<Arguments>(arguments)...);
  return listed(std::move(rep));
}

ImageRep* construct(RowProviderInterface* input, int orientation,
                    DataModel::TileSize tileSize) {
  // Owns the rows while the implementation is allocated, since a throw there would leak them. From
  // release on they are the business of construct.
  std::unique_ptr<RowProviderInterface> rows(input);
  auto rep = std::make_unique<TiledImage>();
  rep->construct(rows.release(), orientation, tileSize);
  return listed(std::move(rep));
}

/// A copy of a tiled or null image; null for any other.
ImageRep* share(ImageRep* source) {
  // The result is on the session's list already, so a caller has to store it in a handle, which
  // takes it off the list in the end.
  if (dynamic_cast<TiledImage*>(source)) return construct<TiledImage>(source);
  if (dynamic_cast<NullImageImp*>(source))
    return listed(std::make_unique<NullImageImp>());
  return nullptr;
}

}  // namespace

Image::Image() : rep_(listed(std::make_unique<NullImageImp>())) {}

Image::Image(Size const& size, DataModel const* model, ImagePixel clearColor,
             DataModel::TileSize tileSize)
    : rep_(construct<TiledImage>(size, model, clearColor, tileSize)) {}

Image::Image(void* buffer, int numBytes, int bytesPerRow, Size const& size,
             DataModel const* model)
    : rep_(construct<StaticImage>(buffer, numBytes, bytesPerRow, size, model)) {}

Image::Image(RowProviderInterface* input, DataModel::TileSize tileSize)
    : Image(input, OrientationTopDown, tileSize) {}

Image::Image(RowProviderInterface* input, Orientation orientation,
             DataModel::TileSize tileSize)
    : rep_(construct(input, orientation, tileSize)) {}

Image::Image(FileReadDescriptor& file, DataModel::TileSize tileSize)
    : rep_(construct<TiledImage>(file, tileSize)) {}

Image::Image(Image const& other) : rep_(nullptr) {
  if (!other.rep_) return;
  if (auto* const pixels = dynamic_cast<StaticImage*>(other.rep_)) {
    // The rows of the client's buffer fill a new tiled image, so the copy has pixels of its own
    // and doesn't follow later changes to the buffer.
    rep_ = construct(pixels->read(pixels->size(), Offset()), OrientationTopDown,
                     DataModel::TileAutomatic);
    return;
  }
  rep_ = share(other.rep_);
  if (!rep_)
    throw new ImageConstructionException(AsciiStringBuffer("Image::Image"),
                                         ImageConstructionException::UnsupportedSource);
}

Image::~Image() { replace(nullptr); }

Image& Image::operator=(Image const& other) {
  if (&other == this) return *this;
  // Shared before the old implementation goes: when this throws or the source is refused, the
  // image keeps what it had. A source without implementation leaves this one without any too.
  ImageRep* const rep = other.rep_ ? share(other.rep_) : nullptr;
  if (other.rep_ && !rep)
    throw new ImageConstructionException(AsciiStringBuffer("Image::operator="),
                                         ImageConstructionException::UnsupportedSource);
  replace(rep);
  return *this;
}

Image& Image::operator=(RowProviderInterface* input) {
  // The argument is complete before replace starts, so rows that are read from this very image
  // still find it, and a throw leaves it as it was.
  replace(construct(input, OrientationTopDown, DataModel::TileAutomaticAlternate));
  return *this;
}

bool Image::operator==(Image const& other) const {
  // With at least one pointer null, they are equal only when both are.
  if (!rep_ || !other.rep_) return rep_ == other.rep_;
  return *rep_ == *other.rep_;
}

bool Image::operator!=(Image const& other) const { return !(*this == other); }

ImageContext* Image::createContext(ImageContext::Access access, Size const& size,
                                   Offset const& offset, int cachedTiles) {
  ImageContextRep* const context =
      rep_ ? rep_->createContext(access, size, offset, cachedTiles) : nullptr;
  return context ? Internal::makeContext(context) : nullptr;
}

ImageContext* Image::createContext(ImageContext::Access access, int cachedTiles) {
  return createContext(access, rep_ ? rep_->size() : Size(), Offset(), cachedTiles);
}

void Image::paste(RowProviderInterface* input, Offset const& offset, bool transparent) {
  if (!rep_ || dynamic_cast<NullImageImp*>(rep_)) {
    // No implementation takes the rows over on this path, so they are deleted here to keep the
    // promise that paste always consumes its input.
    delete input;
    throw new ImageException(
        AsciiStringBuffer("Attempted access of a non-constructed image"),
        ImageException::NotConstructed);
  }
  rep_->paste(input, offset, transparent);
}

void* Image::getUserBuffer() { return rep_ ? rep_->getUserBuffer() : nullptr; }

void Image::replace(ImageRep* rep) {
  ImageRep* const old = rep_;
  // The handle points to its new implementation, or to none, before the old one is given up, so it
  // never holds a deleted one.
  rep_ = rep;
  // A static image of the client's can outlive its session, which took the old
  // implementation's tiles and memory with it.
  if (!old || !gpSession || !gpSession->removeImage(old)) return;
  // Reached only once the session has taken the old implementation off its list. A tiled one is
  // told to let go and must not be deleted here; the other kinds belong to this handle alone.
  if (auto* const tiled = dynamic_cast<TiledImage*>(old))
    tiled->letGo();
  else
    delete old;
}

}  // namespace Orvi
