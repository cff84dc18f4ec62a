#include "core/blit/RowShearer.h"

#include <gtest/gtest.h>

#include "tests/core/blit/PlainPixels.h"

using plain::Bytes;

namespace {

/// Each byte of a pixel by itself.
class EveryRowShearer : public testing::TestWithParam<plain::Bits> {
 protected:
  static constexpr int pixels = 37;
  int const bytes_ = plain::bitCounts[GetParam()] / 8;
  std::unique_ptr<Orvi::RowShearer> const shearer_{
      newRowShearer(GetParam(), pixels* bytes_)};
  std::mt19937 random_{8};

  Bytes randomRow() {
    Bytes row(pixels * bytes_);
    for (auto& byte : row) byte = random_();
    return row;
  }
  static Bytes table(int part) {
    Bytes table(256);
    for (int i = 0; i < 256; ++i) table[i] = i * part / 255;
    return table;
  }
};

TEST_P(EveryRowShearer, MovesARowToTheLeft) {
  for (int part : {0, 100, 255}) {
    Bytes const weights = table(part);
    Bytes const source = randomRow();
    Bytes row(source.size() + 1, 99);
    shearer_->shearRow(row.data(), source.data(), weights.data());
    EXPECT_EQ(row.back(), 99);
    for (std::size_t i = 0; i < source.size(); ++i) {
      int const received = i + bytes_ < source.size() ? weights[source[i + bytes_]] : 0;
      ASSERT_EQ(row[i], source[i] - weights[source[i]] + received) << i;
    }
    Bytes inPlace = source;
    shearer_->shearRow(inPlace.data(), inPlace.data(), weights.data());
    EXPECT_TRUE(std::equal(inPlace.begin(), inPlace.end(), row.begin()));
  }
}

TEST_P(EveryRowShearer, MovesColumnsDown) {
  Bytes source[] = {randomRow(), randomRow()};
  // Dark enough to take what comes from above.
  for (auto& row : source)
    for (auto& byte : row) byte &= 0x7F;
  unsigned char const* rows[] = {source[0].data(), source[1].data()};
  std::vector<int> rowIndex(pixels);
  Bytes tables;
  for (int x = 0; x < pixels; ++x) {
    rowIndex[x] = x % 2;
    Bytes const weights = table(x * 6);
    tables.insert(tables.end(), weights.begin(), weights.end());
  }
  Bytes carry(pixels * bytes_), row(carry.size());
  for (int pass = 0; pass < 2; ++pass) {
    Bytes const received = carry;
    shearer_->vshearRow(row.data(), rows, rowIndex.data(), tables.data(), carry.data());
    for (int i = 0; i < pixels * bytes_; ++i) {
      int const x = i / bytes_;
      int const value = source[x % 2][i];
      int const part = tables[x * 256 + value];
      ASSERT_EQ(row[i], received[i] + value - part) << i;
      ASSERT_EQ(carry[i], part) << i;
    }
  }
}

TEST_P(EveryRowShearer, HandsOutWhatIsAskedFor) {
  for (int bytes : {100, 1024, 5000}) {
    auto* const row = static_cast<unsigned char*>(shearer_->allocate(bytes));
    std::fill_n(row, bytes, 1);
    shearer_->deallocate(row);
  }
}

INSTANTIATE_TEST_SUITE_P(Sizes, EveryRowShearer,
                         testing::Values(plain::Bits::Bits8, plain::Bits::Bits32));

}  // namespace
