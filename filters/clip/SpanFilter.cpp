/*
 * Works out, for each row, which pixels lie in a combination of shapes. makeRow fetches the input
 * row, moves every shape to the same row and merges their runs into spans_, which the span methods
 * then hand out. Shapes combine in the order they were appended. Since they advance one row at a
 * time, they must be appended before the first row.
 */
#include "filters/clip/SpanFilter.h"

#include <optional>
#include <utility>

namespace OrviFilters {

using namespace Orvi;

namespace {

using Runs = std::vector<Run>;

/// In order, and as one where they share a pixel. Those that only touch stay apart.
Runs joined(Runs runs) {
  std::ranges::sort(runs, {}, &Run::first);
  Runs result;
  for (Run const run : runs) {
    if (!result.empty() && run.first <= result.back().last)
      result.back().last = std::max(result.back().last, run.last);
    else
      result.push_back(run);
  }
  return result;
}

Runs united(Runs runs, Runs const& others) {
  runs.insert(runs.end(), others.begin(), others.end());
  return joined(std::move(runs));
}

Runs intersected(Runs const& runs, Runs const& others) {
  Runs result;
  for (auto a = runs.begin(), b = others.begin(); a != runs.end() && b != others.end();) {
    if (Run const common = a->within(*b); !common.isEmpty()) result.push_back(common);
    // The run that ends first can't meet a later run of the other list, so its side moves on. This
    // needs both lists in order and without overlaps.
    ++(a->last < b->last ? a : b);
  }
  return result;
}

/// From each run's last pixel to the first of the next. The runs all reach into the row.
Runs gapsBetween(Runs const& runs, Run row) {
  Runs gaps;
  std::int64_t from = row.first;
  for (Run const run : runs) {
    // In a row 0..9 the run 3..5 leaves 0..3 and 5..9, so both edge pixels count as outside.
    if (run.first > row.first && from <= run.first) gaps.push_back({from, run.first});
    from = std::max(from, run.last);
  }
  if (from <= row.last) gaps.push_back({from, row.last});
  return gaps;
}

}  // namespace

void SpanFilter::ProviderEntry::begin() {
  active = shape->numRows() > 0;
  if (active) shape->begin();
}

void SpanFilter::ProviderEntry::advanceTo(int row) {
  if (active) {
    active = shape->nextRow();
    // A finished shape stays inactive, as its starting row has passed.
    if (!active) shape->end();
  } else if (row == offset.y) {
    begin();
  }
}

Runs SpanFilter::ProviderEntry::runs(int width) const {
  Run const row{0, width - 1};
  Runs found;
  // The count ends the loop, not a false result: CircularClip repeats its span until the row
  // changes.
  for (int left = shape->numSpans(); left > 0; --left) {
    int start = 0, count = 0;
    if (!shape->getNextSpan(start, count)) continue;
    Run const run = Run{start, std::int64_t(start) + count - 1}.movedBy(offset.x);
    // For the outside the run stays uncut. Cutting 5..12 to 5..9 would make pixel 9 look like an
    // edge and keep it.
    if (!run.within(row).isEmpty()) found.push_back(inside ? run.within(row) : run);
  }
  return joined(inside ? std::move(found) : gapsBetween(found, row));
}

SpanFilter::SpanFilter(RowProviderInterface* input) {
  connectInput(input);
  start();
}

bool SpanFilter::hasSpanInfo() const { return !entries_.empty(); }

bool SpanFilter::getNextSpan(int& firstColumn, int& numPixels) {
  return spans_.getNext(firstColumn, numPixels);
}

void SpanFilter::restartSpans() { spans_.restart(); }

int SpanFilter::numSpans() { return spans_.size(); }

void SpanFilter::appendSpanProvider(SpanProviderInterface const& shape, Offset offset,
                                    Operation operation) {
  std::unique_ptr<SpanProviderInterface> copy(shape.clone());
  bool const intersects = copy->mode() == SpanProviderInterface::Intersection;
  ProviderEntry entry{std::move(copy), intersects, operation == Inside, offset};
  if (offset.y < 0) {
    // Up to the row before the first, from which it advances like all others.
    entry.begin();
    // With offset -3 the shape begins at row -3 and advances twice to row -1. The first makeRow
    // then takes it to its own row 3.
    for (int row = offset.y; row < -1 && entry.active; ++row) entry.advanceTo(row + 1);
  }
  entries_.push_back(std::move(entry));
}

void SpanFilter::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  for (ProviderEntry& entry : entries_) entry.advanceTo(rowsDone());
  spans_.clear();
  for (Run const run : runsOfRow())
    spans_.append(int(run.first), int(run.last - run.first + 1));
}

Runs SpanFilter::runsOfRow() const {
  std::optional<Runs> runs;
  for (ProviderEntry const& entry : entries_) {
    if (!entry.active) {
      // One such shape empties the row, whatever the others hold.
      if (entry.inside && entry.intersects) return {};
    } else if (!runs) {
      // The first active shape sets the runs whatever its mode, as there is nothing yet to join.
      runs = entry.runs(width());
    } else {
      Runs const own = entry.runs(width());
      runs = entry.intersects ? intersected(*runs, own) : united(std::move(*runs), own);
    }
  }
  if (runs) return std::move(*runs);
  // No shape is active here. An inside shape still leaves the row empty, while outside shapes
  // alone leave it whole.
  if (std::ranges::any_of(entries_, &ProviderEntry::inside)) return {};
  return {Run{0, width() - 1}};
}

}  // namespace OrviFilters
