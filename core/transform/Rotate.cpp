#include "core/transform/Rotate.h"

namespace Orvi {

Rotate::Rotate(RowProviderInterface* input, double const&, ImagePixel, Quality, bool,
               bool) {
  connectInput(input);
  init(input->size());
}

void Rotate::getNextRow(DataBuffer& row) { input(0)->getNextRow(row); }
int Rotate::rowsRemaining() { return input(0)->rowsRemaining(); }

void Rotate::transform(Point2d&, CornerType) const {}
void Rotate::transform(Point2d&) const {}
void Rotate::transform(Offset&) const {}

}  // namespace Orvi
