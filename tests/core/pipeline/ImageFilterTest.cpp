/*
 * Checks how a filter takes over its inputs, how it is initialised and which spans it reports, and
 * that a blank source repeats its colour. The small Filter class passes rows on from input 0, so
 * the tests see the bookkeeping of the base class. Inputs are connected first, then init succeeds
 * once, and sizes and spans are read after that.
 */
#include "core/pipeline/ImageFilter.h"

#include <gtest/gtest.h>

#include <memory>

#include "core/model/RgbModel.h"
#include "core/pipeline/BlankSource.h"
#include "tests/support/Rows.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::MemoryRows;
using testsupport::typeThrownBy;
using Attributes = DataModelAttributes;

namespace {

class Filter : public ImageFilter {
 public:
  void getNextRow(DataBuffer& row) override { input(0)->getNextRow(row); }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }
};

DataModel const plain(Attributes::DataUnsigned, Attributes::Bits8, 8);

TEST(ImageFilterInputs, StayInOrderAndAreDeleted) {
  {
    Filter filter;
    RowProviderInterface* inputs[11];
    // The reference stores each new address in the array, for the comparison by position below.
    // Once connectInput has returned true, the filter deletes the input.
    for (auto*& input : inputs) {
      input = new MemoryRows({1, 1}, plain);
      EXPECT_TRUE(filter.connectInput(input));
    }
    EXPECT_EQ(filter.numInputs(), 11);
    for (int i = 0; i < 11; ++i) EXPECT_EQ(filter.input(i), inputs[i]);
  }
  EXPECT_EQ(MemoryRows::alive(), 0);
}

TEST(ImageFilterInputs, WithoutConversionAreTheCallers) {
  Filter filter;
  auto const rows = std::make_unique<MemoryRows>(Size(1, 1), plain);
  RowProviderInterface* input = rows.get();
  // False means that nothing was connected: the pointer is unchanged and the caller still owns the
  // rows.
  EXPECT_FALSE(filter.connectInput(input, RgbModel()));
  EXPECT_EQ(input, rows.get());
  EXPECT_EQ(filter.numInputs(), 0);
}

TEST(ImageFilterInit, IsDoneOnceWithOneInput) {
  auto const typeOf = [](auto call) { return typeThrownBy<ImageFilterException>(call); };
  Filter filter;
  EXPECT_EQ(typeOf([&] { filter.size(); }), ImageFilterException::NotInitialized);
  EXPECT_EQ(typeOf([&] { filter.init({1, 1}); }), ImageFilterException::NoValidInputs);
  EXPECT_FALSE(filter.isValid());
  for (int i = 0; i < 2; ++i) {
    RowProviderInterface* input = new MemoryRows({1, 1}, plain);
    filter.connectInput(input);
  }
  EXPECT_EQ(typeOf([&] { filter.init({1, 1}); }), ImageFilterException::TooManyInputs);
  // With a model given, two inputs are accepted; without one, init wants exactly one. Three pixels
  // of 4 bytes make 12, and the row is padded to 16.
  filter.init({3, 2}, RgbModel());
  EXPECT_EQ(filter.bytesPerRow(), 16);
  EXPECT_TRUE(filter.isValid());
  EXPECT_EQ(typeOf([&] {
              filter.init({1, 1});
            }),
            ImageFilterException::AlreadyInitialized);
}

TEST(ImageFilterSpans, AreThoseOfAnInputOfTheSameSize) {
  for (int const width : {9, 10}) {
    Filter filter;
    auto* const rows = new MemoryRows({10, 1}, plain);
    rows->withSpans({{2, 3}, {7, 1}});
    RowProviderInterface* input = rows;
    filter.connectInput(input);
    filter.init({width, 1});
    // The input is 10 wide. A filter 9 wide does not take over its spans and reports one span
    // instead, from 0 with 9 pixels.
    EXPECT_EQ(filter.hasSpanInfo(), width == 10);
    EXPECT_EQ(filter.numSpans(), width == 10 ? 2 : 1);
    int start = -1, count = -1;
    EXPECT_TRUE(filter.getNextSpan(start, count));
    EXPECT_EQ(start, width == 10 ? 2 : 0);
    EXPECT_EQ(count, width == 10 ? 3 : width);
  }
}

TEST(BlankSource, DeliversItsColorInEveryRow) {
  ImagePixel color(Attributes::PixelRgb);
  color.set(std::uint32_t(0x80402010));
  auto source = std::make_unique<BlankSource>(Size(3, 2), color, RgbModel());
  EXPECT_EQ(source->rowsRemaining(), 2);
  auto const rows = testsupport::collectRows(std::move(source));
  ASSERT_EQ(rows.size(), 32u);
  // Each row has 12 pixel bytes and 4 zero bytes of padding. The low byte of the colour comes
  // first, so byte 2 is 0x10 << 2 = 0x40.
  for (std::size_t i = 0; i < rows.size(); ++i)
    EXPECT_EQ(rows[i], i % 16 < 12 ? 0x10 << i % 4 : 0) << i;
}

}  // namespace
