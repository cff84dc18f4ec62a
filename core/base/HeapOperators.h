#pragma once

#include <cstddef>

namespace Orvi {

/// Sends the objects of derived classes to the session's general allocator.
class HeapOperators {
 public:
  /// Null when there is no memory.
  static void* allocRawMem(unsigned long numBytes);
  static void* allocRawMem(unsigned long numBytes, char const* file, int line);
  static void freeRawMem(void* block);
  static void freeRawMem(void* block, char const* file, int line);

  static void* operator new(std::size_t numBytes);
  static void* operator new(std::size_t, void* place) noexcept { return place; }
  static void operator delete(void* block) noexcept;
  static void operator delete(void*, void*) noexcept {}
};

}  // namespace Orvi
