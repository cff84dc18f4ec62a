/*
 * Hands rows on as they come from the input and notes where their pixels are at least half
 * visible. Each new row replaces the spans of the one before; the search covers the whole width,
 * or only the spans that the input itself reports. Reading the spans moves next_ forward, and
 * restartSpans sets it back without another search.
 */
#include "core/image/rows/VisibleSpans.h"

#include <Imath/half.h>

#include <algorithm>

#include "core/model/ColorTable.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

/// `half` is that of the largest sample.
template <typename Sample>
auto halfVisible(std::uint8_t const* row, float half) {
  // The last of a pixel's four samples decides: for x = 2 that is sample 11.
  return [pixels = reinterpret_cast<Sample const*>(row), half](int x) {
    return pixels[4 * std::ptrdiff_t{x} + 3] >= half;
  };
}

}  // namespace

VisibleSpans::VisibleSpans(RowProviderInterface* input) {
  connectInput(input);
  init(input->size());
  ColorTable const colors(*dataModel());
  for (std::size_t i = 0; i < isHidden_.size(); ++i)
    isHidden_[i] = !colors[i].isHalfVisible();
}

void VisibleSpans::getNextRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  spans_.clear();
  next_ = 0;
  if (!input(0)->hasSpanInfo()) return findIn(row.dataPtr(), 0, size().width);
  int start, count;
  for (int left = input(0)->numSpans(); left > 0 && input(0)->getNextSpan(start, count);
       --left)
    findIn(row.dataPtr(), start, start + count);
}

void VisibleSpans::findIn(std::uint8_t const* row, int start, int end) {
  auto const keepIn = [this](int from, int to, auto isVisible) {
    for (int x = from; x < to; ++x) {
      if (!isVisible(x)) continue;
      // Visible pixels 3, 4 and 7 give the spans 3 to 5 and 7 to 8. Input spans that touch are
      // joined, as the last end is then x.
      if (spans_.empty() || spans_.back().end != x) spans_.push_back({x, x});
      spans_.back().end = x + 1;
    }
  };
  auto const keep = [&](auto isVisible) { keepIn(start, end, isVisible); };
  switch (dataModel()->dataModelType()) {
    case Attributes::TypeRgb:
      return keep(halfVisible<std::uint8_t>(row, 128));
    case Attributes::TypeRgb10:
      return keep([=](int x) { return row[4 * std::ptrdiff_t{x} + 3] >> 7; });
    case Attributes::TypeRgb16i:
      return keep(halfVisible<std::uint16_t>(row, 32768));
    case Attributes::TypeRgb16f:
      return keep(halfVisible<Imath::half>(row, 0.5f));
    case Attributes::TypeRgb32f:
      return keep(halfVisible<float>(row, 0.5f));
    case Attributes::TypeBitonal: {
      auto const isVisible = [=, this](int x) {
        return !isHidden_[row[x / 8] >> (7 - x % 8) & 1];
      };
      // Most bytes of a plan are nothing but ground.
      int const ground = isHidden_[1] ? 0xFF : 0;
      // Goes byte by byte: 5 to 20 is searched as 5 to 8, 8 to 16 and 16 to 20. A byte is passed
      // over only if all its pixels have the same hidden index; when both indices are visible,
      // none is.
      for (int x = start, next; x < end; x = next) {
        next = std::min(x / 8 * 8 + 8, end);
        if (row[x / 8] != ground || !isHidden_[ground & 1]) keepIn(x, next, isVisible);
      }
      return;
    }
    default:
      return keep([=, this](int x) { return !isHidden_[row[x]]; });
  }
}

int VisibleSpans::rowsRemaining() { return input(0)->rowsRemaining(); }

bool VisibleSpans::hasSpanInfo() const { return true; }

bool VisibleSpans::getNextSpan(int& firstColumn, int& numPixels) {
  if (next_ == spans_.size()) return false;
  firstColumn = spans_[next_].start;
  numPixels = spans_[next_].end - firstColumn;
  ++next_;
  return true;
}

void VisibleSpans::restartSpans() { next_ = 0; }

int VisibleSpans::numSpans() { return static_cast<int>(spans_.size()); }

}  // namespace Orvi
