/*
 * Makes bitonal rows agree with a bitonal model on which bit value is the darker. joinBitonal
 * compares the two models and, where they differ, wraps the input in ComplementBits.
 */
#include "core/model/JoinBitonal.h"

#include "core/model/BitonalModel.h"
#include "core/model/ConversionFilter.h"

namespace Orvi {

namespace {

/// Rows with every bit exchanged, and a model with its colours exchanged: they look the
/// same.
class ComplementBits : public ConversionFilter {
 public:
  ComplementBits(RowProviderInterface* rows, BitonalModel const& model)
      : ConversionFilter(rows) {
    RgbColor const exchanged[] = {model.colorOfBit(1), model.colorOfBit(0)};
    start(BitonalModel(2, exchanged), {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    int const bytes = width / 8;
    for (int i = 0; i < bytes; ++i) out[i] = std::uint8_t(~out[i]);
    // The last byte of a row can be partly used. With a width of 12 the mask ends in 0xF0, so four
    // pixels are exchanged and the four unused bits become 0.
    if (width % 8 != 0) out[bytes] = std::uint8_t(~out[bytes] & 0xFF00 >> width % 8);
  }
};

}  // namespace

RowProviderInterface* joinBitonal(RowProviderInterface* input, DataModel const& model) {
  auto const* const from = dynamic_cast<BitonalModel const*>(input->dataModel());
  auto const* const to = dynamic_cast<BitonalModel const*>(&model);
  if (!from || !to || !from->darkerBit() || !to->darkerBit() ||
      from->darkerBit() == to->darkerBit())
    return input;
  return new ComplementBits(input, *from);
}

}  // namespace Orvi
