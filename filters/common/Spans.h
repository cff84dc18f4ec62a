#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "core/pipeline/RowProviderInterface.h"

namespace OrviFilters {

/// Calls with first column and length of each span of the row last pulled, cut to the
/// row. The spans are used up: a filter that passes them on restarts them.
template <typename Call>
void forEachSpan(Orvi::RowProviderInterface& rows, Call call) {
  int const width = rows.size().width;
  auto const callInside = [&](int start, int count) {
    int const first = std::max(start, 0);
    auto const end = std::min<std::int64_t>(std::int64_t(start) + count, width);
    if (first < end) call(first, int(end - first));
  };
  if (!rows.hasSpanInfo()) return callInside(0, width);
  for (int i = 0; i < rows.numSpans(); ++i) {
    int start = 0, count = 0;
    if (rows.getNextSpan(start, count)) callInside(start, count);
  }
}

/// The spans of one row, to be served one by one.
class SpanList {
 public:
  void clear() {
    spans_.clear();
    next_ = 0;
  }
  void append(int start, int count) { spans_.push_back({start, count}); }
  int size() const { return int(spans_.size()); }
  void restart() { next_ = 0; }
  /// After the last one false, with 0 and 0.
  bool getNext(int& start, int& count) {
    bool const found = next_ < spans_.size();
    Span const span = found ? spans_[next_++] : Span{0, 0};
    start = span.start;
    count = span.count;
    return found;
  }

 private:
  struct Span {
    int start, count;
  };
  std::vector<Span> spans_;
  std::size_t next_ = 0;
};

}  // namespace OrviFilters
