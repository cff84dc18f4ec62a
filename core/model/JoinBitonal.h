#pragma once

#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Rows of `input` for an image or a file of `model`: complemented where both are
/// bitonal, both have entries, and they disagree on the bit value of the darker colour;
/// otherwise the input itself. Stands after any model conversion. The answer owns the
/// input, which is deleted when this throws.
///
/// Transparent is what was 0 in the input. So when the answer is not the input, a
/// transparent paste leaves out the 1 bits.
RowProviderInterface* joinBitonal(RowProviderInterface* input, DataModel const& model);

}  // namespace Orvi
