#pragma once

#include "core/file/FileWriteDescriptor.h"
#include "examples/support/Host.h"

/// Telling a new file what the old one told about itself.
namespace host {

/// `size` and `model` are those of the new file's rows.
void copyProperties(Orvi::FileReadDescriptor const& source,
                    Orvi::FileWriteDescriptor& target, Orvi::Size size,
                    Orvi::DataModel const& model);

/// Some formats write the alphas of colours only when they are asked to.
void keepTransparency(Orvi::FileWriteDescriptor& target, Orvi::DataModel const& model);

}  // namespace host
