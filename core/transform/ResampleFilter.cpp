#include "core/transform/ResampleFilter.h"

namespace Orvi {

RowProviderInterface* newResampleFilter(RowProviderInterface* input, Size const& target,
                                        Resample::FilterTypes, bool, bool, bool,
                                        ImagePixel const*) {
  return input->size() == target ? input : nullptr;
}

RowProviderInterface* newResampleFilter(Image const*, Size const&, Offset const&,
                                        Resample::FilterTypes, bool, bool, Size const&) {
  return nullptr;
}

RowProviderInterface* newScaleFilter(RowProviderInterface* input, Size const& target) {
  return input->size() == target ? input : nullptr;
}

RowProviderInterface* newScaleFilter(Image const*, Size const&, Offset const&,
                                     Size const&) {
  return nullptr;
}

RowProviderInterface* newScaleFilter(Image const*, Size const&) { return nullptr; }

}  // namespace Orvi
