#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// Turns rows into columns: the pixel in row r, column c of `source` goes to row c,
/// column r of `target`. Single bits are turned by whole bytes: `columns` is a multiple
/// of 8, and the last byte of a target row is filled up with zeros.
void turnPixels(DataModelAttributes::BitsPerPixel bitsPerPixel,
                std::uint8_t const* source, std::int64_t sourceRowBytes, int rows,
                int columns, std::uint8_t* target, std::int64_t targetRowBytes);

}  // namespace Orvi
