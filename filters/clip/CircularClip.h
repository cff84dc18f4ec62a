#pragma once

#include <optional>

#include "core/base/Point2d.h"
#include "filters/clip/CircleImp.h"
#include "filters/clip/SpanProviderInterface.h"

namespace OrviFilters {

/// A disc with centre and radius rounded to pixels; with a radius below 1 it has no rows.
/// It intersects the shapes before it.
class CircularClip : public SpanProviderInterface {
 public:
  CircularClip(Orvi::Point2d center, double const& radius);

  CircularClip* clone() const override;
  Mode mode() override;
  void begin() override;
  void end() override;
  bool nextRow() override;
  int numRows() override;
  /// The same span until the row changes; false above the disc, where numSpans() is 1
  /// too.
  bool getNextSpan(int& start, int& count) override;
  int numSpans() override;
  Orvi::BoundingBox bounds() const override;

 private:
  std::optional<CircleImp> circle_;
  int numRows_ = 0;
  int row_ = 0;
};

}  // namespace OrviFilters
