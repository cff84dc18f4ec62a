/*
 * Advises large pages for the aligned 2 MiB pieces that lie wholly inside a block; a block without
 * one is left alone.
 */
#include "formats/common/read/LargeArray.h"

#include <sys/mman.h>

namespace CodecSupport {

void preferLargePages([[maybe_unused]] void* start, [[maybe_unused]] std::size_t bytes) {
#ifdef MADV_HUGEPAGE
  constexpr std::size_t page = 2 << 20;
  if (std::align(page, page, start, bytes))
    ::madvise(start, bytes / page * page, MADV_HUGEPAGE);
#endif
}

}  // namespace CodecSupport
