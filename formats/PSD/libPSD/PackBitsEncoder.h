#pragma once

namespace tenv::libPSD {

/// Codes a row in an even number of bytes, and answers that; -1 when they don't fit.
/// Twice `length + 1` bytes are enough.
int PSDPackBitsEncode(unsigned char const* in, int length, unsigned char* out,
                      int capacity);

}  // namespace tenv::libPSD
