/*
 * Hands each row of the input on unchanged. The constructor connects the input first, because the
 * test for 8 bits reads the input's model.
 */
#include "filters/convert/SetPalette.h"

namespace InternalFilters {

using namespace Orvi;

SetPalette::SetPalette(RowProviderInterface* input, RgbPaletteModel const* palette) {
  connectInput(input);
  if (!palette)
    refuse(inputModel());
  else if (inputModel().bitsPerPixel() != DataModel::Bits8)
    refuse(*palette);
  else
    start(*palette);
}

void SetPalette::makeRow(DataBuffer& row) { input(0)->getNextRow(row); }

}  // namespace InternalFilters
