#include "core/transform/ReadReduced.h"

#include "core/base/ORVIException.h"
#include "core/image/TiledImage.h"
#include "core/model/RgbGrayModel.h"

namespace Orvi {

namespace {

/// The alphas of grey values may have been set on the image.
void copyGrayAlphas(DataModel const& from, DataModel const& to) {
  if (from.dataModelType() != DataModelAttributes::TypeRgbGray ||
      to.dataModelType() != DataModelAttributes::TypeRgbGray)
    return;
  auto const* source = dynamic_cast<RgbGrayModel const*>(&from);
  auto const* target = dynamic_cast<RgbGrayModel const*>(&to);
  for (int gray = 0; source && target && gray < 256; ++gray)
    target->setAlpha(gray, source->alpha(gray));
}

}  // namespace

std::unique_ptr<RowProviderInterface> readReduced(ImageRep const& image, Size const& size,
                                                  Offset const& offset,
                                                  Size const& target) {
  auto const* const tiled = dynamic_cast<TiledImage const*>(&image);
  if (!tiled || !tiled->readsFromFile()) return nullptr;
  try {
    std::unique_ptr<RowProviderInterface> rows(tiled->readFromFile(size, offset, target));
    if (!rows || !rows->isValid()) return nullptr;
    copyGrayAlphas(*tiled->dataModel(), *rows->dataModel());
    return rows;
  } catch (ORVIException* thrown) {
    // The file can't be opened once more. The tiles have one that is open.
    delete thrown;
    return nullptr;
  }
}

}  // namespace Orvi
