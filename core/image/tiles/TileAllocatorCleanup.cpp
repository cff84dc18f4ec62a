/*
 * Takes the heap's pointer and clears it in one atomic step before deleting the heap.
 */
#include "core/image/tiles/TileAllocatorCleanup.h"

#include "core/runtime/FixedBlockAllocatorInterface.h"

namespace Orvi {

TileAllocatorCleanup::~TileAllocatorCleanup() = default;

void TileAllocatorCleanup::deallocate() { delete heap_.exchange(nullptr); }

}  // namespace Orvi
