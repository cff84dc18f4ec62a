#pragma once

#include <memory>

#include "core/model/DataModel.h"

namespace Orvi {

/// A client's own colour model says nothing about its pixels. This is the first of the
/// library's models that it converts to; null when none is needed or found.
std::unique_ptr<DataModel const> knownModelFor(DataModel const& model);

}  // namespace Orvi
