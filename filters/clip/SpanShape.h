#pragma once

#include "filters/clip/Run.h"
#include "filters/clip/SpanProviderInterface.h"
#include "filters/common/Spans.h"

namespace OrviFilters {

/// A shape that finds all spans of a row when it comes to it.
class SpanShape : public SpanProviderInterface {
 public:
  void begin() override;
  void end() override;
  bool nextRow() override;
  int numRows() override;
  bool getNextSpan(int& start, int& count) override;
  int numSpans() override;
  Orvi::BoundingBox bounds() const override;

 protected:
  void addSpan(Run run);

  int numRows_ = 0;
  Orvi::BoundingBox bounds_;

 private:
  /// Calls addSpan from left to right. The rows come one by one, from 0.
  virtual void findSpans(int row) = 0;

  bool goTo(int row);

  int nextRow_ = 0;
  SpanList spans_;
};

}  // namespace OrviFilters
