#pragma once

#include <memory>

#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// What `makeFilter` builds on the rows. Null when it refuses them, and then `input`
/// still has them. Some filters take any rows, and tell by isValid() that they can't use
/// them.
template <typename MakeFilter>
std::unique_ptr<RowProviderInterface> filtered(
    std::unique_ptr<RowProviderInterface>& input, MakeFilter makeFilter) {
  RowProviderInterface* const given = input.release();
  try {
    std::unique_ptr<RowProviderInterface> output(makeFilter(given));
    // Some filters don't throw: they never connect the rows.
    auto const* const filter = dynamic_cast<ImageFilter const*>(output.get());
    if (filter && filter->numInputs() == 0 && !filter->isValid()) output.reset();
    if (!output) input.reset(given);
    return output;
  } catch (ImageFilterException* thrown) {
    // Of all failures this one alone leaves the input to its owner.
    if (thrown->getExceptionType() == ImageFilterException::NoValidInputs)
      input.reset(given);
    throw;
  }
}

}  // namespace Orvi
