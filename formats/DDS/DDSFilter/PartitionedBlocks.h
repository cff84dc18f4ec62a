#pragma once

#include <cstdint>

#include "formats/DDS/DDSFilter/BlockDecoders.h"

/// BC6H and BC7: blocks of 16 bytes whose pixels fall into up to three subsets, each with
/// a line of colours of its own.
namespace DDS {

/// Light from 0 to 1 becomes 0 to 255. Reserved modes are black.
void decodeBC6H(std::uint8_t const* block, BlockPixels& pixels);
void decodeSignedBC6H(std::uint8_t const* block, BlockPixels& pixels);
/// The reserved mode is transparent black.
void decodeBC7(std::uint8_t const* block, BlockPixels& pixels);

}  // namespace DDS
