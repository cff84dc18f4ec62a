#pragma once

#include <memory>

#include "core/pipeline/ImageFilterException.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// What `makeFilter` builds on the rows, or null, and then `input` still has them.
template <typename MakeFilter>
std::unique_ptr<RowProviderInterface> filtered(
    std::unique_ptr<RowProviderInterface>& input, MakeFilter makeFilter) {
  RowProviderInterface* const given = input.release();
  try {
    std::unique_ptr<RowProviderInterface> output(makeFilter(given));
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
