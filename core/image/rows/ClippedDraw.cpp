/*
 * Passes on to another splitter only the parts of a row that lie in the provider's spans.
 * `setSourceRow` collects the spans, cut to the row, and every `copy` until the next row draws
 * where they overlap its range; pixels between them are left as they are in the destination.
 */
#include "core/image/rows/ClippedDraw.h"

#include <algorithm>

#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

ClippedDraw::ClippedDraw(RowProviderInterface* input, RowSplitter* splitter,
                         bool mirrored)
    : input_(input), splitter_(splitter), mirrored_(mirrored) {}

void ClippedDraw::setSourceRow(unsigned char* src, int width) {
  splitter_->setSourceRow(src, width);
  spans_.clear();
  int start, count;
  for (int left = input_->numSpans(); left > 0 && input_->getNextSpan(start, count);
       --left) {
    int const end = std::min(start + count, width);
    start = std::max(start, 0);
    if (start >= end) continue;
    // Ends are exclusive: in a row of 10, span 2 to 5 mirrors to 5 to 8.
    spans_.push_back(mirrored_ ? Span{width - end, width - start} : Span{start, end});
  }
  // Mirroring reverses the order, and the binary search in `copy` needs it ascending.
  if (mirrored_) std::reverse(spans_.begin(), spans_.end());
}

void ClippedDraw::setDestinationIncrement(int rowPixels, int column) {
  splitter_->setDestinationIncrement(rowPixels, column);
}

void ClippedDraw::copy(unsigned char* dst, int dstOffset, int srcOffset, int count) {
  int const srcEnd = srcOffset + count;
  auto span =
      std::partition_point(spans_.begin(), spans_.end(),
                           [srcOffset](Span const& s) { return s.end <= srcOffset; });
  for (; span != spans_.end() && span->start < srcEnd; ++span) {
    int const start = std::max<int>(span->start, srcOffset);
    int const end = std::min<int>(span->end, srcEnd);
    splitter_->copy(dst, dstOffset + start - srcOffset, start, end - start);
  }
}

}  // namespace Orvi
