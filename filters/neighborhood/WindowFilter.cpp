/*
 * Feeds each output row from a ring of input rows, read ahead as far as the window reaches down.
 * makeRow fills the ring, points the window into it and calls filterRow. Spans are kept with their
 * row, because the input may already have moved on to a later one.
 */
#include "filters/neighborhood/WindowFilter.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

bool WindowFilter::getNextSpan(int& firstColumn, int& numPixels) {
  return hasSpanInfo() ? spans_.getNext(firstColumn, numPixels)
                       : ImageFilter::getNextSpan(firstColumn, numPixels);
}

void WindowFilter::restartSpans() { spans_.restart(); }

int WindowFilter::numSpans() { return hasSpanInfo() ? spans_.size() : 1; }

void WindowFilter::startWindow(int rowsAbove, int rowsBelow, Outside outside) {
  start();
  rowsAbove_ = rowsAbove;
  rowsBelow_ = rowsBelow;
  outside_ = outside;
  window_.resize(std::size_t(rowsAbove) + 1 + rowsBelow);
  // Rows of one window never share a place in the ring; an image with fewer rows needs only as
  // many places as it has.
  held_.resize(std::min(window_.size(), std::size_t(rowsRemaining())));
  for (HeldRow& row : held_) row.pixels.setSize(bytesPerRow());
}

void WindowFilter::makeRow(DataBuffer& row) {
  std::int64_t const y = rowsDone();
  // With one row below, the first call reads two rows and later ones read one each, until the
  // image ends.
  for (auto const last = y + std::min(rowsBelow_, rowsRemaining() - 1); rowsRead_ <= last;
       ++rowsRead_) {
    HeldRow& next = held(rowsRead_);
    input(0)->getNextRow(next.pixels);
    next.spans.clear();
    forEachSpan(*input(0),
                [&](int start, int count) { next.spans.append(start, count); });
  }
  std::int64_t source = y - rowsAbove_;
  for (std::uint8_t const*& pixels : window_) {
    auto const inside = std::clamp<std::int64_t>(source, 0, rowsRead_ - 1);
    bool const isMissing = inside != source && outside_ == Outside::Missing;
    pixels = isMissing ? nullptr : held(inside).pixels.dataPtr();
    ++source;
  }
  spans_ = held(y).spans;
  if (width() == 0) return;
  clearPadding(row);
  filterRow(window_, row.dataPtr());
}

}  // namespace InternalFilters
