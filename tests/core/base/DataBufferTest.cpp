#include "core/base/DataBuffer.h"

#include <gtest/gtest.h>

#include <new>
#include <utility>

#include "core/base/HeapOperators.h"
#include "core/image/StaticBuffer.h"
#include "core/image/tiles/TileDataBuffer.h"
#include "tests/support/FailingAllocator.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using Orvi::DataBuffer;
using testsupport::FailingAllocator;
using testsupport::thrownBy;

namespace {

class DataBufferTest : public testsupport::SessionTest {};

void useBuffers() {
  DataBuffer row(10);
  row.dataPtr()[9] = 7;
  DataBuffer copy(row);
  DataBuffer& self = copy;
  copy = self;
  EXPECT_EQ(copy.dataPtr()[9], 7);
  row.setSize(20);
  copy = row;
  EXPECT_EQ(copy.numBytes(), 20);
  row.setSize(0);
  EXPECT_EQ(row.dataPtr(), nullptr);
  copy = row;
  EXPECT_EQ(copy.dataPtr(), nullptr);
}

TEST_F(DataBufferTest, LeaksNothingWhereverMemoryEnds) {
  bool hasFailed = true;
  for (int failAt = 1; hasFailed; ++failAt) {
    FailingAllocator allocator(failAt);
    auto* const before = session_.setGeneralAllocator(&allocator);
    auto const thrown = thrownBy(useBuffers);
    session_.setGeneralAllocator(before);
    hasFailed = allocator.hasFailed();
    EXPECT_EQ(allocator.live(), 0);
    EXPECT_EQ(thrown != nullptr, hasFailed);
    if (thrown) {
      EXPECT_EQ(thrown->getMessage().toUtf8(), "Allocation failed!");
    }
  }
}

TEST_F(DataBufferTest, CopiesWhatABufferOfAnotherKindHolds) {
  unsigned char bytes[] = {1, 2, 3};
  Orvi::StaticBuffer const clients(bytes, 3);
  DataBuffer const copy(clients);
  DataBuffer assigned;
  assigned = clients;
  for (DataBuffer const* buffer : {&copy, &std::as_const(assigned)}) {
    ASSERT_EQ(buffer->numBytes(), 3);
    EXPECT_EQ(buffer->dataPtr()[2], 3);
  }
}

TEST_F(DataBufferTest, BuffersOfTilesKnowTheirRows) {
  using Orvi::TileDataBuffer;
  TileDataBuffer tile(3, 10, Orvi::DataModelAttributes::Bits16);
  EXPECT_EQ(tile.bufferedRowBytes(), 24);
  ASSERT_EQ(tile.numBytes(), 72);
  tile.dataPtr()[71] = 7;
  TileDataBuffer other(1, 1, Orvi::DataModelAttributes::Bits1);
  other = static_cast<DataBuffer const&>(tile);
  EXPECT_EQ(other.numBytes(), 8);
  other = tile;
  int rows = 0, width = 0;
  other.getSize(rows, width);
  EXPECT_EQ(std::pair(rows, width), std::pair(3, 10));
  EXPECT_EQ(other.dataPtr()[71], 7);
  EXPECT_TRUE(
      thrownBy([] { TileDataBuffer(65536, 65536, Orvi::DataModelAttributes::Bits8); }));
}

TEST_F(DataBufferTest, ObjectsOfTheHeapThrowLikeOthers) {
  struct Object : Orvi::HeapOperators {
    int value = 5;
  };
  FailingAllocator allocator(2);
  auto* const before = session_.setGeneralAllocator(&allocator);
  delete new Object;
  EXPECT_THROW(new Object, std::bad_alloc);
  session_.setGeneralAllocator(before);
  EXPECT_EQ(allocator.live(), 0);
}

TEST_F(DataBufferTest, CanOutliveItsSession) {
  DataBuffer row(10);
  deleteORVISession();
  row.setSize(0);
  EXPECT_EQ(row.dataPtr(), nullptr);
  EXPECT_TRUE(thrownBy([&] { row.setSize(10); }));
}

}  // namespace
