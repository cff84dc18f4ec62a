#pragma once

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/base/Size.h"
#include "core/image/ImageContext.h"
#include "core/model/DataModel.h"

namespace Orvi {

class FileReadDescriptor;
class ImageRep;
class RowProviderInterface;

/// An image as clients hold it. Further operations are those of its implementation, which
/// `Internal::getRep` answers: `size`, and `read` for all rows or some.
///
/// Threads can share an image while none assigns another to it. Each takes rows and
/// contexts of its own.
///
/// `TileAutomatic` is a tile size that always works: small tiles are refused for grey,
/// palettes and bits.
class Image {
 public:
  /// Holds no image yet.
  Image();
  /// All pixels have the clear colour.
  Image(Size const& size, DataModel const* model, ImagePixel clearColor,
        DataModel::TileSize tileSize);
  /// Over a buffer of `numBytes` that stays the client's, with a row every `bytesPerRow`.
  Image(void* buffer, int numBytes, int bytesPerRow, Size const& size,
        DataModel const* model);
  /// Filled from the rows, which are deleted, also when this throws. When the progress
  /// callback asks to stop, the other rows stay clear and nothing is thrown; so it is
  /// with a file that is read at once.
  Image(RowProviderInterface* input, DataModel::TileSize tileSize);
  Image(RowProviderInterface* input, Orientation orientation,
        DataModel::TileSize tileSize);
  /// The descriptor's selected frame. Small images and streams are read at once, and so
  /// are large ones of formats that read no regions (PNG, JPEG) and those that are stored
  /// turned or upside down: all their pixels go into the page file, however few are asked
  /// for. The others are read when they are needed. When their file is written over
  /// meanwhile, JPEG 2000 shows the new picture, and the others refuse to read on until
  /// the host opens the file again. Images that were read at once keep the old one.
  Image(FileReadDescriptor& file, DataModel::TileSize tileSize);
  /// Shares the tiles until one of the two writes them.
  Image(Image const& other);
  ~Image();

  Image& operator=(Image const& other);
  Image& operator=(RowProviderInterface* input);
  /// Whether both hold no image, or the same client buffer. Tiled images are never equal.
  bool operator==(Image const& other) const;
  bool operator!=(Image const& other) const;

  /// The context is the caller's. It keeps `cachedTiles` tiles at hand. Flush it before
  /// another one writes the same tiles: the last one that stores a tile wins.
  ImageContext* createContext(ImageContext::Access access, Size const& size,
                              Offset const& offset, int cachedTiles);
  ImageContext* createContext(ImageContext::Access access, int cachedTiles);
  /// Converts the rows to the image's model. A transparent paste lays them over an image
  /// of 8-bit RGB by their alpha: pasting again makes soft pixels stronger. Other images
  /// get what is at least half visible. Of opaque bits, images of bits get those that are
  /// 1. Rows of this image itself must come from a copy of it, or a part that is moved
  /// repeats itself.
  ///
  /// Throws "TiledImage::paste" for rows that have no such conversion, as colours for an
  /// image of bits: `filters/convert/Threshold.h` makes bits of them. What is clear
  /// becomes black there, unless the rows are laid on white first
  /// (`examples/support/Paper.cpp`).
  ///
  /// Deletes the input, also when this throws. When the progress callback asks to stop,
  /// the paste ends there without a word.
  void paste(RowProviderInterface* input, Offset const& offset, bool transparent);
  void* getUserBuffer();

 private:
  friend class Internal;

  /// Takes over a constructed implementation, lists it, and gives up the old one.
  void replace(ImageRep* rep);

  ImageRep* rep_;
};

}  // namespace Orvi
