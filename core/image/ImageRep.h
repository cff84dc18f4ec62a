#pragma once

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Size.h"
#include "core/image/ImageContext.h"
#include "core/model/DataModel.h"

namespace Orvi {

class FileReadDescriptor;
class ImageContextRep;
class ImageReactorInterface;
class RowProviderInterface;

/// What stands behind an Image. It is constructed once, by one of the `construct` forms;
/// each answers the implementation itself, or null where the form isn't supported.
/// Row providers that are handed over are deleted, also when the call throws.
class ImageRep {
 public:
  virtual ~ImageRep() = default;

  /// A copy that shares the source's tiles.
  virtual ImageRep* construct(ImageRep* source) = 0;
  virtual ImageRep* construct(Size const& size, DataModel const* model,
                              ImagePixel clearColor, DataModel::TileSize tileSize) = 0;
  /// Over the client's buffer of `numBytes`, with a row every `bytesPerRow`.
  virtual ImageRep* construct(void* buffer, int numBytes, int bytesPerRow,
                              Size const& size, DataModel const* model) = 0;
  virtual ImageRep* construct(RowProviderInterface* input, int orientation,
                              DataModel::TileSize tileSize) = 0;
  virtual ImageRep* construct(FileReadDescriptor& file, DataModel::TileSize tileSize) = 0;

  virtual bool operator==(ImageRep const& other) const = 0;

  virtual Size size() const = 0;
  /// Answers their product.
  virtual int numTiles(int& tileRows, int& tileColumns) const = 0;
  virtual Size tileSize() const = 0;
  virtual DataModel const* dataModel() const = 0;
  /// The image's own; null when it keeps no file.
  virtual FileReadDescriptor* fileReadDescriptor() const = 0;
  virtual ImagePixel clearColor() const = 0;
  virtual void setClearColor(ImagePixel color) = 0;
  virtual bool isValid() const = 0;
  virtual bool isModified() const = 0;
  virtual bool usesUserBuffer() const = 0;
  /// Says anew what the pixels mean; they stay as they are.
  virtual void setDataModel(DataModel const& model) = 0;
  virtual void* getUserBuffer() = 0;

  /// `cachedTiles`: how many tiles the context keeps at hand.
  virtual ImageContextRep* createContext(ImageContext::Access access, Size const& size,
                                         Offset const& offset, int cachedTiles) = 0;

  /// New rows of the region, owned by the caller; they must not outlive the image.
  virtual RowProviderInterface* read(Size const& size, Offset const& offset) const = 0;
  virtual RowProviderInterface* read(Size const& size, Offset const& offset,
                                     int orientation) const = 0;

  virtual void clear() = 0;
  // These two end without a word where the progress callback asks to stop.
  virtual void paste(RowProviderInterface* input, Offset const& offset,
                     bool transparent) = 0;
  /// `blendValue` goes from 0, the image as it is, to 255, the input. In a transparent
  /// blend the input's pixels take part by their alpha. The image keeps its own.
  virtual void blend(RowProviderInterface* input, Offset const& offset, int blendValue,
                     bool transparent) = 0;

  virtual void addReactor(ImageReactorInterface* reactor) = 0;
  virtual void removeReactor(ImageReactorInterface* reactor) = 0;
  /// Answers whether the tiles now go without locks.
  virtual bool disablePerTileLocking(bool disable) = 0;
};

}  // namespace Orvi
