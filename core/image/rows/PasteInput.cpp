/*
 * Builds the chain of row stages that brings a client's rows into an image's model, then works out
 * which value the blitters skip. Transparency is judged on the rows as given, before conversion
 * can lose it; either spans are laid around the input first, or makeKey finds a key for the
 * finished, clipped chain.
 */
#include "core/image/rows/PasteInput.h"

#include "core/image/ImageException.h"
#include "core/image/rows/InputClipFilter.h"
#include "core/image/rows/KeyColorMapper.h"
#include "core/image/rows/VisibleSpans.h"
#include "core/model/ColorTable.h"
#include "core/model/ConvertRows.h"
#include "core/model/JoinBitonal.h"
#include "core/model/JoinColors.h"
#include "core/pipeline/Filtered.h"

namespace Orvi {

PasteInput::PasteInput(RowProviderInterface* input, DataModel const& model,
                       Size const& image, Orientation orientation, Offset const& offset,
                       char const* text, bool transparent)
    : rows_(input), offset_(offset), key_(DataModelAttributes::PixelData1) {
  DataModel const& given = *rows_->dataModel();
  auto const type = given.dataModelType();
  bool const keepsValues =
      (type == DataModelAttributes::TypeBitonal && !isTransparent(given)) ||
      type == DataModelAttributes::TypeRgbGray ||
      // What can be seen is kept from the image's hidden entries.
      (type == DataModelAttributes::TypeRgbPalette && !isTransparent(model));
  bool const canHaveKey = model.dataModelType() == DataModelAttributes::TypeRgb ||
                          (keepsValues && !(given != model));
  bool const hasSpans = transparent && !canHaveKey && isTransparent(given);
  if (hasSpans)
    rows_ = filtered(rows_,
                     [](RowProviderInterface* rows) { return new VisibleSpans(rows); });

  std::unique_ptr<RowProviderInterface> converted = convertRows(rows_, model);
  if (!converted)
    throw new ImageException(AsciiStringBuffer(text), ImageException::IncompatibleModel);
  RowProviderInterface* const before =
      joinNumbers(joinColors(converted.release(), model), model);
  // A changed pointer means that a stage which complements bits was added, and makeKey has to know
  // that.
  RowProviderInterface* const joined = joinBitonal(before, model);
  rows_.reset(InputClipFilter::clipped(joined, image, orientation, offset_));
  // The test of rows_ comes before makeKey, which reads their model: clipping leaves null when
  // nothing lands inside.
  hasKey_ = hasSpans ? hasAlpha(model) && isTransparent(model)
                     : transparent && canHaveKey && rows_ && makeKey(joined != before);
  // What has no alpha can't be seen through.
  if (model.dataModelType() == DataModelAttributes::TypeRgb && !hasAlpha(model))
    key_.value[3] = 255;
}

bool PasteInput::makeKey(bool isComplemented) {
  DataModel const& model = *rows_->dataModel();
  switch (model.dataModelType()) {
    case DataModelAttributes::TypeRgb:
      // With a key of this type colours are laid over each other.
      key_ = ImagePixel(DataModelAttributes::PixelRgb);
      return model.bitsUsedPerPixel() == 32;
    case DataModelAttributes::TypeBitonal:
      // Transparent is what was 0 before the bits were complemented.
      key_ = ImagePixel(DataModelAttributes::PixelBitonal);
      // Without complementing, a client's 0 stays 0 and the key is 0; with it, that 0 arrives as 1
      // and the key is 1.
      key_.value[0] = isComplemented;
      return true;
    default:
      if (!KeyColorMapper::hasAlpha(&model)) return false;
      auto mapper = std::make_unique<KeyColorMapper>(rows_.release());
      // Read before the move, which leaves mapper null. The key only fits rows that come through
      // the mapper, so the two are set together.
      key_ = mapper->getKeyColor();
      rows_ = std::move(mapper);
      return true;
  }
}

}  // namespace Orvi
