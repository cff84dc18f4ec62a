#pragma once

#include <memory>
#include <utility>

#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/file/ReadRowProviderImp.h"
#include "core/image/rows/RowComposer.h"

namespace Orvi {

/// All rows of a frame that gives any row as fast as the next one: what is left out is
/// never read.
class SkippingRowProvider : public RowComposer, public ReadRowProviderImp {
 public:
  /// Takes the iterator over, also when it throws.
  SkippingRowProvider(SubRegionRowIteratorInterface* rows, DataModel const* model,
                      std::shared_ptr<ReadImageFileFrameInterface> frame)
      : ReadRowProviderImp(rows, model, std::move(frame)),
        region_(*rows),
        regionEnd_(size().height) {}

  void skipNextRow() override;
  void getNextRow(DataBuffer& row) override;

 private:
  SubRegionRowIteratorInterface& region_;  // the base's rows
  int regionEnd_;                          // the row behind them
  int rowsAhead_ = 0;                      // of the region since a gap
  bool skips_ = false;                     // since the last row read
};

}  // namespace Orvi
