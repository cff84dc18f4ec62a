#pragma once

#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// The rows in a model that shows at least their colours; deep ones also as 8 bits.
class PromoteDataModel : public RowFilter {
 public:
  /// Not valid for other pairs of models, but it owns the input all the same.
  PromoteDataModel(Orvi::RowProviderInterface* input, Orvi::DataModel const* target);

 private:
  void makeRow(Orvi::DataBuffer& row) override;

  bool addsAlpha_ = false;
};

}  // namespace OrviFilters
