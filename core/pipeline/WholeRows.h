#pragma once

#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Rows that hold data in every column.
class WholeRows : public RowProviderInterface {
 public:
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;
  int bytesPerRow() const override;
  bool isValid() const override;
};

}  // namespace Orvi
