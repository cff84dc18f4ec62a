#pragma once

#include <cstdint>

#include "core/pipeline/RowProviderInterface.h"
#include "filters/common/ByteTable.h"

namespace OrviFilters {

/// Maps the bytes that lie in the spans of the row last pulled, and sets the others to
/// `outside`. The spans can be read again afterwards.
void mapSpans(Orvi::RowProviderInterface& rows, std::uint8_t* row, ByteTable const& table,
              std::uint8_t outside);

}  // namespace OrviFilters
