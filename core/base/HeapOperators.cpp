/*
 * Routes raw blocks and class-level new and delete through the session's allocator, so a block
 * from one of the allocating calls must return through giveBack.
 */
#include "core/base/HeapOperators.h"

#include <limits>
#include <new>

#include "core/session/ORVISession.h"

namespace Orvi {

void* HeapOperators::allocRawMem(unsigned long numBytes) {
  // The cast below would cut a larger size down and yield too small a block.
  if (numBytes > std::numeric_limits<unsigned int>::max()) return nullptr;
  return ORVISession::Session()->allocate(static_cast<unsigned int>(numBytes));
}

void* HeapOperators::allocRawMem(unsigned long numBytes, char const*, int) {
  return allocRawMem(numBytes);
}

void HeapOperators::freeRawMem(void* block) { ORVISession::giveBack(block); }

void HeapOperators::freeRawMem(void* block, char const*, int) { freeRawMem(block); }

void* HeapOperators::operator new(std::size_t numBytes) {
  void* const block = allocRawMem(numBytes);
  // This form of operator new must not return null, so failure becomes an exception.
  if (!block) throw std::bad_alloc();
  return block;
}

void HeapOperators::operator delete(void* block) noexcept { freeRawMem(block); }

}  // namespace Orvi
