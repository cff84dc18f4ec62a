#pragma once

namespace Orvi {

/// Rations the tile memory, in pages.
class TileHeap {
 public:
  virtual ~TileHeap() = default;
  /// Null when that many pages are not free.
  virtual void* allocate(int pages) = 0;
  virtual void* allocate(int pages, int unused) = 0;
  /// Doesn't ask for free pages.
  virtual void* force_allocate(int pages) = 0;
  virtual void* reallocate(void*& block) = 0;
  virtual void setInactive(void* block) = 0;
  /// Clears the pointer.
  virtual void deallocate(void*& block) = 0;
  virtual int pagesFree() = 0;
  virtual int heapPages() = 0;
  virtual int pageBytes() = 0;
};

}  // namespace Orvi
