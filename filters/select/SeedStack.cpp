/*
 * Keeps seeds last in, first out, and can trim a child to the columns beyond its parent.
 */
#include "filters/select/SeedStack.h"

namespace OrviFilters {

void SeedStack::pushRowSeed(RowSeed parent, RowSeed child) {
  bool const beyondLeft = child.left < parent.left,
             beyondRight = parent.right < child.right;
  if (child.direction == parent.direction || (!beyondLeft && !beyondRight))
    return push(child);
  // A parent of 5 to 9 and a child of 3 to 12 leave 3 to 4 and 10 to 12.
  if (beyondLeft) push({child.left, parent.left - 1, child.y, child.direction});
  if (beyondRight) push({parent.right + 1, child.right, child.y, child.direction});
}

RowSeed SeedStack::pop() {
  // The stack must not be empty.
  RowSeed const seed = seeds_.back();
  seeds_.pop_back();
  return seed;
}

}  // namespace OrviFilters
