#include "core/base/IdList.h"

#include <gtest/gtest.h>

namespace {

TEST(IdList, ReusesTheSlotFreedLast) {
  int a, b, c, d, e;
  Orvi::IdList list(10);
  EXPECT_EQ(list.add(&a), 0u);
  EXPECT_EQ(list.add(&b), 1u);
  EXPECT_EQ(list.add(&c), 2u);
  list.remove(&b);
  EXPECT_EQ(list[1], &c);
  EXPECT_EQ(list.add(&d), 1u);
  EXPECT_EQ(list.add(&e), 3u);
  EXPECT_EQ(list[1], &d);
  EXPECT_EQ(list[4], nullptr);
  EXPECT_EQ(list.numInList(), 4);

  list.remove(0u);
  list.remove(2u);
  list.remove(&b);  // not listed
  EXPECT_EQ(list.numInList(), 2);
  EXPECT_EQ(list.add(&a), 2u);
  EXPECT_EQ(list.add(&b), 0u);
}

}  // namespace
