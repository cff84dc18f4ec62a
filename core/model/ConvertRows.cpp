/*
 * Finds one conversion between two pixel models and applies it to whole rows or to a single
 * colour. The model of the rows is asked first whether it can convert to the wanted one, then the
 * wanted model whether it can convert from it. A single colour goes through the same path as a
 * source of one pixel, so colours and rows agree.
 */
#include "core/model/ConvertRows.h"

#include <algorithm>

#include "core/model/ColorModelInterface.h"
#include "core/pipeline/BlankSource.h"
#include "core/pipeline/ImageFilterException.h"

namespace Orvi {

bool canConvertRows(DataModel const& model, DataModel const& wanted) {
  if (!(wanted != model)) return true;
  auto const* const from = dynamic_cast<ColorModelInterface const*>(&model);
  auto const* const to = dynamic_cast<ColorModelInterface const*>(&wanted);
  return from && to && (from->canConvertTo(to) || to->canConvertFrom(from));
}

std::unique_ptr<RowProviderInterface> convertRows(
    std::unique_ptr<RowProviderInterface>& input, DataModel const& wanted) {
  DataModel const& model = *input->dataModel();
  if (!(wanted != model)) return std::move(input);
  if (!canConvertRows(model, wanted)) return nullptr;
  auto const& from = dynamic_cast<ColorModelInterface const&>(model);
  auto const& to = dynamic_cast<ColorModelInterface const&>(wanted);
  // The conversion takes the rows as a raw pointer, so `input` has to let go of them first, or two
  // owners would delete them.
  RowProviderInterface* const rows = input.release();
  try {
    return std::unique_ptr<RowProviderInterface>(
        from.canConvertTo(&to) ? from.getModelConversionTo(&to, rows)
                               : to.getModelConversionFrom(&from, rows));
  } catch (ImageFilterException* thrown) {
    // This one alone leaves the rows to whoever gave them.
    if (thrown->getExceptionType() != ImageFilterException::NoValidInputs) throw;
    // Exceptions are thrown as pointers, so the handler that ends one has to delete it.
    delete thrown;
    input.reset(rows);
    return nullptr;
  }
}

ImagePixel convertPixel(ImagePixel const& pixel, DataModel const& from,
                        DataModel const& wanted) {
  ImagePixel result(wanted.pixelType());
  std::unique_ptr<RowProviderInterface> rows =
      std::make_unique<BlankSource>(Size(1, 1), pixel, from);
  if (auto const converted = convertRows(rows, wanted)) {
    // The copy below reads all of `value`, whatever the pixel size, so the buffer must not be
    // shorter than that.
    DataBuffer row(std::max(converted->bytesPerRow(), int(sizeof result.value)));
    converted->getNextRow(row);
    std::copy_n(row.dataPtr(), sizeof result.value, result.value);
    // Colours hold a bit as a number, rows in the highest bit.
    if (wanted.bitsPerPixel() == DataModel::Bits1) result.value[0] >>= 7;
  }
  return result;
}

}  // namespace Orvi
