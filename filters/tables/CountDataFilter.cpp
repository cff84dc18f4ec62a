/*
 * Counts pixels on their way through: makeRow fetches a row from the input, adds the pixels within
 * its spans to the client's counters and leaves their values as they came. Each constructor
 * connects input of one pixel size only, and makeRow tells by that size which counters to use.
 */
#include "filters/tables/CountDataFilter.h"

#include "filters/common/ByteTable.h"
#include "filters/common/Spans.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

// The size is a template argument, so that the test handed to connectIf needs nothing but the
// model.
template <DataModel::BitsPerPixel bits>
bool hasPixelsOf(DataModel const& model) {
  return model.bitsPerPixel() == bits;
}

}  // namespace

// The colour counters can be null, since for 8-bit pixels makeRow touches gray alone.
CountDataFilter::CountDataFilter(RowProviderInterface* input, unsigned int* gray)
    : counts_{nullptr, nullptr, nullptr, gray} {
  if (connectIf(input, hasPixelsOf<DataModel::Bits8>)) start();
}

CountDataFilter::CountDataFilter(RowProviderInterface* input, unsigned int* red,
                                 unsigned int* green, unsigned int* blue)
    : CountDataFilter(input, red, green, blue, nullptr) {}

CountDataFilter::CountDataFilter(RowProviderInterface* input, unsigned int* red,
                                 unsigned int* green, unsigned int* blue,
                                 unsigned int* gray)
    : counts_{red, green, blue, gray} {
  if (connectIf(input, hasPixelsOf<DataModel::Bits32>)) start();
}

void CountDataFilter::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  bool const bytes = dataModel()->bitsPerPixel() == DataModel::Bits8;
  forEachSpan(*input(0), [&](int start, int length) {
    if (bytes)
      for (std::uint8_t const value : std::span(row.dataPtr() + start, length))
        ++counts_.gray[value];
    else
      for (RgbColor const color : std::span(colorsOf(row) + start, length))
        counts_.count(color);
  });
  restartSpans();
}

}  // namespace InternalFilters
