#pragma once

#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Rows of any colour model as 8-bit grey or 8-bit RGBA, whichever suits them, for
/// display.
class ConvertModel : public ImageFilter {
 public:
  /// With `alphaAware`, grey that has a transparent value becomes RGBA.
  /// Throws "No valid inputs" when the rows have no colour: then they are still the
  /// caller's.
  ConvertModel(RowProviderInterface* input, bool alphaAware);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  RowProviderInterface* connected_;
};

}  // namespace Orvi
