#include "core/image/rows/PasteInput.h"

#include "core/image/ImageException.h"
#include "core/image/rows/InputClipFilter.h"
#include "core/image/rows/KeyColorMapper.h"
#include "core/model/ConvertRows.h"
#include "core/model/JoinBitonal.h"
#include "core/model/JoinColors.h"

namespace Orvi {

PasteInput::PasteInput(RowProviderInterface* input, DataModel const& model,
                       Size const& image, Orientation orientation, Offset const& offset,
                       char const* text)
    : rows_(input), offset_(offset), key_(DataModelAttributes::PixelData1) {
  std::unique_ptr<RowProviderInterface> converted = convertRows(rows_, model);
  if (!converted)
    throw new ImageException(AsciiStringBuffer(text), ImageException::IncompatibleModel);
  RowProviderInterface* const before = joinColors(converted.release(), model);
  RowProviderInterface* const joined = joinBitonal(before, model);
  complemented_ = joined != before;
  rows_.reset(InputClipFilter::clipped(joined, image, orientation, offset_));
}

bool PasteInput::makeTransparent() {
  DataModel const& model = *rows_->dataModel();
  switch (model.dataModelType()) {
    case DataModelAttributes::TypeRgb:
      // A key of this type stands for an alpha of 0.
      key_ = ImagePixel(DataModelAttributes::PixelRgb);
      return model.bitsUsedPerPixel() == 32;
    case DataModelAttributes::TypeBitonal:
      // Transparent is what was 0 before the bits were complemented.
      key_ = ImagePixel(DataModelAttributes::PixelBitonal);
      key_.value[0] = complemented_;
      return true;
    default:
      if (!KeyColorMapper::hasAlpha(&model)) return false;
      auto mapper = std::make_unique<KeyColorMapper>(rows_.release());
      key_ = mapper->getKeyColor();
      rows_ = std::move(mapper);
      return true;
  }
}

}  // namespace Orvi
