#pragma once

#include <cstdint>
#include <memory>

#include "core/blit/PixelCopier.h"
#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// Puts rows on a background of its own size. All pixels hold data: there are no spans.
class CanvasFilter : public RowFilter {
 public:
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;

 protected:
  explicit CanvasFilter(Orvi::ImagePixel background) : background_(background) {}

  /// In place of start().
  void startCanvas(Orvi::Size size, Orvi::DataModel const& model);
  Orvi::PixelCopier& opaqueCopier() const { return *copier_; }
  /// Copies what lands inside the row of a run of `source`, whose column 0 lies at `x`.
  void place(Orvi::PixelCopier& copier, Orvi::DataBuffer& source, int start, int count,
             std::int64_t x, Orvi::DataBuffer& row) const;

 private:
  virtual void drawInputs(Orvi::DataBuffer& row) = 0;

  void makeRow(Orvi::DataBuffer& row) final;

  Orvi::ImagePixel background_;
  std::unique_ptr<Orvi::PixelCopier> copier_;
};

}  // namespace OrviFilters
