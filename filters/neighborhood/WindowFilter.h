#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "filters/common/RowFilter.h"
#include "filters/common/Spans.h"

namespace InternalFilters {

/// A filter that makes each row of the rows around it. It reads ahead, and so keeps the
/// spans of the rows it holds.
class WindowFilter : public OrviFilters::RowFilter {
 public:
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;

 protected:
  /// From the top.
  using Window = std::span<std::uint8_t const* const>;
  /// What the window has outside the image: its first and last row, or null.
  enum class Outside { Repeated, Missing };

  /// In place of start(). The output has the size and model of the input.
  void startWindow(int rowsAbove, int rowsBelow, Outside outside = Outside::Repeated);

 private:
  struct HeldRow {
    Orvi::DataBuffer pixels;
    OrviFilters::SpanList spans;
  };

  virtual void filterRow(Window rows, std::uint8_t* out) = 0;

  void makeRow(Orvi::DataBuffer& row) final;
  HeldRow& held(std::int64_t row) { return held_[std::size_t(row) % held_.size()]; }

  int rowsAbove_ = 0;
  int rowsBelow_ = 0;
  Outside outside_ = Outside::Repeated;
  int rowsRead_ = 0;
  std::vector<HeldRow> held_;
  std::vector<std::uint8_t const*> window_;
  OrviFilters::SpanList spans_;
};

}  // namespace InternalFilters
