#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/Offset.h"
#include "filters/clip/Run.h"
#include "filters/clip/SpanProviderInterface.h"
#include "filters/common/RowFilter.h"
#include "filters/common/Spans.h"

namespace OrviFilters {

/// Clips rows to shapes: the pixels stay, and the spans say which of them count. The
/// input's own spans are ignored.
///
/// A shape takes no part in rows beyond its own, except that the inside of an
/// intersecting one empties them.
class SpanFilter : public RowFilter {
 public:
  /// The outside has the shape's edge pixels too.
  enum Operation : std::int32_t { Outside, Inside };

  explicit SpanFilter(Orvi::RowProviderInterface* input);

  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;

  /// Before the first row. Takes a copy of the shape, with its (0, 0) at `offset`.
  void appendSpanProvider(SpanProviderInterface const& shape, Orvi::Offset offset,
                          Operation operation);

 private:
  struct ProviderEntry {
    void begin();
    void advanceTo(int row);
    /// In the columns of the output, in order and without a pixel in common.
    std::vector<Run> runs(int width) const;

    std::unique_ptr<SpanProviderInterface> shape;
    bool intersects;
    bool inside;
    Orvi::Offset offset;
    bool active = false;  ///< the shape's row is that of the output
  };

  void makeRow(Orvi::DataBuffer& row) override;
  std::vector<Run> runsOfRow() const;

  std::vector<ProviderEntry> entries_;
  SpanList spans_;
};

}  // namespace OrviFilters
