#pragma once

#include "examples/support/Host.h"

/// Bringing the rows of one file into pixels that another can hold.
namespace host {

/// Whether the codec writes what mixing such pixels gives: grey of bits, RGB of a
/// palette.
bool takesMixed(Orvi::ImageFormatCodec const& codec, Orvi::DataModel const& model,
                Orvi::Size size);

/// Whether the codec writes such pixels as the numbers that they are.
bool takesNumbers(Orvi::ImageFormatCodec const& codec, Orvi::DataModel const& model,
                  Orvi::Size size);

/// Whether the samples are whole numbers of more than 8 bits.
bool hasDeepSamples(Orvi::DataModel const& model);

/// Whether the pixels of a file are measurements, such as heights, rather than a picture.
bool isMeasured(Orvi::FileReadDescriptor const& source);

/// Whether some number means "no data" among the measurements of a file. Gaps in pictures
/// don't count: mixed with them, pixels stay colours.
bool hasVoids(Orvi::FileReadDescriptor const& source);

/// In grids of bytes it is always this one. They have no property that says so, and call
/// it transparent.
constexpr short voidByte = 255;
bool hasVoidByte(Orvi::FileReadDescriptor const& source);

/// Whether its colours come multiplied by their alpha, as light does. Skies and flames
/// often have none, and would vanish on white paper.
bool isLight(Orvi::FileReadDescriptor const& source);

/// Files keep transparent greys and key colours in a property beside their rows. This
/// brings them into the rows.
Rows withTransparency(Rows rows, Orvi::FileReadDescriptor const& source);
/// The same grey, palette or bitonal pixels, none of them transparent.
Rows opaque(Rows rows);

/// Half-float and float colours from 0..1 as bytes, without a curve for the display.
/// Other rows stay as they are.
Rows linear(Rows rows);

/// The rows in a pixel format that the codec writes, null when there is none. Without an
/// alpha there they are laid on white paper, but for light.
Rows writable(Rows rows, Orvi::ImageFormatCodec const& codec, bool isLight);

}  // namespace host
