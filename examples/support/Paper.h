#pragma once

#include <memory>

#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

/// What to do with pictures that can be seen through.
namespace host {

/// Lays them on white paper, for printers and formats without alpha: what lies hidden in
/// clear pixels would come out as colours otherwise, often black. Deep colours get 8
/// bits. Rows without alpha stay as they are.
std::unique_ptr<Orvi::RowProviderInterface> onPaper(
    std::unique_ptr<Orvi::RowProviderInterface> rows);

}  // namespace host
