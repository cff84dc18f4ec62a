#pragma once

#include <functional>
#include <span>

#include "core/model/RgbColor.h"
#include "core/pipeline/RowProviderInterface.h"

namespace OrviFilters {

/// Calls with each row as 8-bit RGB, red first; with none when there is no such
/// conversion. Deletes the provider, also when it throws.
void readColors(Orvi::RowProviderInterface* provider,
                std::function<void(std::span<Orvi::RgbColor const>)> const& takeRow);

}  // namespace OrviFilters
