/*
 * Answers each image operation with an empty result, so that an Image without content still has an
 * object to call. Queries give zero sizes, null pointers or false, and changes are ignored. Row
 * providers are still consumed, as the interface promises, and the id is the one thing a caller
 * can alter.
 */
#include "core/image/NullImageImp.h"

#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

NullImageImp::NullImageImp()
    : model_(DataModelAttributes::DataUnspecified, DataModelAttributes::Bits1, 1) {}

NullImageImp::~NullImageImp() = default;

ImageRep* NullImageImp::construct(ImageRep*) { return nullptr; }

ImageRep* NullImageImp::construct(Size const&, DataModel const*, ImagePixel,
                                  DataModel::TileSize) {
  return nullptr;
}

ImageRep* NullImageImp::construct(void*, int, int, Size const&, DataModel const*) {
  return nullptr;
}

ImageRep* NullImageImp::construct(RowProviderInterface* input, int, DataModel::TileSize) {
  // The caller has given the rows away even though nothing is constructed from them.
  delete input;
  return nullptr;
}

ImageRep* NullImageImp::construct(FileReadDescriptor&, DataModel::TileSize) {
  return nullptr;
}

bool NullImageImp::operator==(ImageRep const& other) const {
  // Two null images are equal whatever their ids, and none equals an image of another class.
  return dynamic_cast<NullImageImp const*>(&other) != nullptr;
}

Size NullImageImp::size() const { return {}; }

int NullImageImp::numTiles(int& tileRows, int& tileColumns) const {
  // Both outputs are set, so a loop over rows and columns of tiles simply doesn't run.
  tileRows = tileColumns = 0;
  return 0;
}

Size NullImageImp::tileSize() const { return {}; }

// Not null, unlike the other pointers answered here, so the model can be asked without a check.
DataModel const* NullImageImp::dataModel() const { return &model_; }

FileReadDescriptor* NullImageImp::fileReadDescriptor() const { return nullptr; }

// The pixel is made from the placeholder model's pixel type.
ImagePixel NullImageImp::clearColor() const { return model_.pixelType(); }

void NullImageImp::setClearColor(ImagePixel) {}

bool NullImageImp::isValid() const { return false; }

bool NullImageImp::isModified() const { return false; }

bool NullImageImp::usesUserBuffer() const { return false; }

void NullImageImp::setDataModel(DataModel const&) {}

void* NullImageImp::getUserBuffer() { return nullptr; }

ImageContextRep* NullImageImp::createContext(ImageContext::Access, Size const&,
                                             Offset const&, int) {
  // No region can be opened, so callers have to test for null before they use the context.
  return nullptr;
}

RowProviderInterface* NullImageImp::read(Size const&, Offset const&) const {
  // Null stands for no rows at all, not for an empty provider.
  return nullptr;
}

RowProviderInterface* NullImageImp::read(Size const&, Offset const&, int) const {
  return nullptr;
}

void NullImageImp::clear() {}

void NullImageImp::paste(RowProviderInterface* input, Offset const&, bool) {
  delete input;
}

void NullImageImp::blend(RowProviderInterface* input, Offset const&, int, bool) {
  delete input;
}

void NullImageImp::addReactor(ImageReactorInterface*) {}

void NullImageImp::removeReactor(ImageReactorInterface*) {}

bool NullImageImp::disablePerTileLocking(bool) { return false; }

unsigned int NullImageImp::id() const { return id_; }

void NullImageImp::setId(unsigned int id) { id_ = id; }

void NullImageImp::unregisterContext(unsigned int) {}

void NullImageImp::columnarPaste(RowProviderInterface* input, Offset const&) {
  delete input;
}

}  // namespace Orvi
