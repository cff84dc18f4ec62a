/*
 * Declares the image implementation that has no pixels, no tiles and no file. It overrides the
 * whole ImageRep and ImageImp interface, so callers need no special case for most calls, but the
 * pointers from construct, createContext and read are null and have to be tested.
 */
#pragma once

#include "core/image/ImageImp.h"

namespace Orvi {

/// Stands behind an Image that holds none.
class NullImageImp : public ImageImp {
 public:
  NullImageImp();
  ~NullImageImp() override;

  ImageRep* construct(ImageRep*) override;
  ImageRep* construct(Size const&, DataModel const*, ImagePixel,
                      DataModel::TileSize) override;
  ImageRep* construct(void*, int, int, Size const&, DataModel const*) override;
  // Deletes the input and answers null.
  ImageRep* construct(RowProviderInterface* input, int, DataModel::TileSize) override;
  ImageRep* construct(FileReadDescriptor&, DataModel::TileSize) override;
  // True for another NullImageImp, whatever its id.
  bool operator==(ImageRep const& other) const override;
  Size size() const override;
  int numTiles(int& tileRows, int& tileColumns) const override;
  Size tileSize() const override;
  // Points into this object, so it is valid only as long as the object lives.
  DataModel const* dataModel() const override;
  FileReadDescriptor* fileReadDescriptor() const override;
  ImagePixel clearColor() const override;
  void setClearColor(ImagePixel) override;
  bool isValid() const override;
  bool isModified() const override;
  bool usesUserBuffer() const override;
  void setDataModel(DataModel const&) override;
  void* getUserBuffer() override;
  ImageContextRep* createContext(ImageContext::Access, Size const&, Offset const&,
                                 int) override;
  RowProviderInterface* read(Size const&, Offset const&) const override;
  RowProviderInterface* read(Size const&, Offset const&, int) const override;
  void clear() override;
  // Deletes the input without reading a row; blend and columnarPaste do the same.
  void paste(RowProviderInterface* input, Offset const&, bool) override;
  void blend(RowProviderInterface* input, Offset const&, int, bool) override;
  void addReactor(ImageReactorInterface*) override;
  void removeReactor(ImageReactorInterface*) override;
  bool disablePerTileLocking(bool) override;
  unsigned int id() const override;
  void setId(unsigned int id) override;
  void unregisterContext(unsigned int) override;
  void columnarPaste(RowProviderInterface* input, Offset const&) override;

 private:
  // Kept only for id() to answer; equality doesn't look at it.
  unsigned int id_ = 0;
  // A placeholder with an unspecified type that setDataModel leaves untouched.
  DataModel model_;
};

}  // namespace Orvi
