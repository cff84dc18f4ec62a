#pragma once

#include "examples/support/Host.h"

/// Bringing the rows of one file into pixels that another can hold.
namespace host {

/// Whether some pixels of that model can be seen through.
bool hasAlpha(Orvi::DataModel const& model);

/// Whether the pixels of a file are measurements, such as heights, rather than a picture.
bool isMeasured(Orvi::FileReadDescriptor const& source);

/// Files keep transparent greys and key colours in a property beside their rows. This
/// brings them into the rows.
Rows withTransparency(Rows rows, Orvi::FileReadDescriptor const& source);

/// Half-float and float colours from 0..1 as bytes, without a curve for the display.
/// Other rows stay as they are.
Rows linear(Rows rows);

/// The rows in a pixel format that the codec writes. Throws when there is none.
Rows writable(Rows rows, Orvi::ImageFormatCodec const& codec);

}  // namespace host
