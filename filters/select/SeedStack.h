#pragma once

#include <cstdint>
#include <vector>

namespace OrviFilters {

/// Columns of a row from which a fill has yet to go on.
struct RowSeed {
  enum Direction : std::int32_t { Leftward = 0, Up = 2, Down = 3 };

  int left, right, y;
  Direction direction;
};

class SeedStack {
 public:
  bool isEmpty() const { return seeds_.empty(); }
  void push(RowSeed seed) { seeds_.push_back(seed); }
  /// A child that turns back needs only the columns that its parent hasn't covered.
  void pushRowSeed(RowSeed parent, RowSeed child);
  RowSeed pop();

 private:
  std::vector<RowSeed> seeds_;
};

}  // namespace OrviFilters
