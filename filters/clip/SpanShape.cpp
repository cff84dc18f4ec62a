/*
 * Holds the spans of one row at a time: begin and nextRow both go through goTo, which empties the
 * list and has findSpans refill it through addSpan.
 */
#include "filters/clip/SpanShape.h"

namespace OrviFilters {

using namespace Orvi;

void SpanShape::begin() { goTo(0); }

void SpanShape::end() { spans_.clear(); }

bool SpanShape::nextRow() { return goTo(nextRow_); }

int SpanShape::numRows() { return numRows_; }

bool SpanShape::getNextSpan(int& start, int& count) {
  return spans_.getNext(start, count);
}

int SpanShape::numSpans() { return spans_.size(); }

BoundingBox SpanShape::bounds() const { return bounds_; }

void SpanShape::addSpan(Run run) {
  if (int start, count; run.asSpan(start, count)) spans_.append(start, count);
}

bool SpanShape::goTo(int row) {
  spans_.clear();
  // Here nextRow_ stays as it is, so asking again is false again.
  if (row >= numRows_) return false;
  nextRow_ = row + 1;
  findSpans(row);
  return true;
}

}  // namespace OrviFilters
