#pragma once

#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Rows of the same type of model as an image of `model` has them; the input itself where
/// they already are. Stands after any model conversion. The answer owns the input, which
/// is deleted when this throws.
///
/// Rows without alpha become opaque in an image that has one: their fourth channel can
/// hold anything. Indices into another palette become those of the colours that show them
/// (see ColorTable). Packed colours of 16 bits get the layout of the image.
RowProviderInterface* joinColors(RowProviderInterface* input, DataModel const& model);

/// The same for whole numbers in an image of signed ones: unsigned ones stop at the
/// highest. Not for files, which take numbers as they are: a source need not say that its
/// heights are signed.
RowProviderInterface* joinNumbers(RowProviderInterface* input, DataModel const& model);

}  // namespace Orvi
