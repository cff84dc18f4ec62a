/*
 * Declares an image whose pixels stay in one block of memory, described by a pointer, a size and a
 * row stride, rather than in paged tiles. Callers use it through the overrides of ImageImp, while
 * dataPtr() and bytesPerRow() let code that knows the class address the pixels directly. The
 * buffer, its measures and the model belong together, so a change to one of them has to keep the
 * others in step.
 */
#pragma once

#include <memory>

#include "core/base/IdList.h"
#include "core/image/ImageImp.h"

namespace Orvi {

/// An image over a buffer of the client's. It has no locks: one thread at a time uses it.
class StaticImage : public ImageImp {
 public:
  StaticImage();
  ~StaticImage() override;

  ImageRep* construct(ImageRep*) override;
  ImageRep* construct(Size const&, DataModel const*, ImagePixel,
                      DataModel::TileSize) override;
  ImageRep* construct(void* buffer, int numBytes, int bytesPerRow, Size const& size,
                      DataModel const* model) override;
  ImageRep* construct(RowProviderInterface* input, int, DataModel::TileSize) override;
  ImageRep* construct(FileReadDescriptor&, DataModel::TileSize) override;
  bool operator==(ImageRep const& other) const override;
  Size size() const override;
  int numTiles(int& tileRows, int& tileColumns) const override;
  /// One tile covers the whole buffer.
  Size tileSize() const override;
  DataModel const* dataModel() const override;
  FileReadDescriptor* fileReadDescriptor() const override;
  ImagePixel clearColor() const override;
  void setClearColor(ImagePixel color) override;
  bool isValid() const override;
  bool isModified() const override;
  bool usesUserBuffer() const override;
  void setDataModel(DataModel const& model) override;
  void* getUserBuffer() override;
  ImageContextRep* createContext(ImageContext::Access access, Size const& size,
                                 Offset const& offset, int cachedTiles) override;
  RowProviderInterface* read(Size const& size, Offset const& offset) const override;
  RowProviderInterface* read(Size const& size, Offset const& offset,
                             int orientation) const override;
  void clear() override;
  void paste(RowProviderInterface* input, Offset const& offset,
             bool transparent) override;
  void blend(RowProviderInterface* input, Offset const& offset, int blendValue,
             bool transparent) override;
  void addReactor(ImageReactorInterface*) override;
  void removeReactor(ImageReactorInterface*) override;
  bool disablePerTileLocking(bool) override;
  unsigned int id() const override;
  void setId(unsigned int id) override;
  void unregisterContext(unsigned int contextId) override;
  void columnarPaste(RowProviderInterface* input, Offset const& offset) override;

  /// The rows arrive last first; the offset's y counts from the bottom.
  void bottomUpPaste(RowProviderInterface* input, Offset const& offset, bool transparent);
  // Null until a buffer has been set, so an address can be computed from it only after
  // construction.
  unsigned char* dataPtr() const { return buffer_; }
  int bytesPerRow() const { return bytesPerRow_; }

 private:
  unsigned char* buffer_ = nullptr;
  Size size_;
  ImagePixel clearColor_;
  // Owned by the image and null before construction; being a unique_ptr, it also rules out copying
  // the object member by member.
  std::unique_ptr<DataModel> model_;
  // Kept apart from size_, as the client states its stride on its own and rows can be longer than
  // their pixels need.
  int bytesPerRow_ = 0;
  unsigned int id_ = 0;
  IdList contexts_;
};

}  // namespace Orvi
