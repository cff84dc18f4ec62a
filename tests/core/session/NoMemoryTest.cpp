/*
 * Makes each allocation during the creation of a session fail in turn and checks that no session
 * and no file is left behind. The replaced operators new and delete serve the whole program, but
 * the countdown belongs to one thread and is normally off.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "core/base/ORVIException.h"
#include "core/session/ORVISession.h"
#include "tests/support/TemporaryFolder.h"

namespace {

/// The n-th `new` from here on fails; 0 when it has, or when none shall.
thread_local int untilFailure = 0;

void* allocate(std::size_t bytes) noexcept {
  if (untilFailure > 0 && --untilFailure == 0) return nullptr;
  // malloc may answer null for 0 bytes, which would look like a failure here.
  return std::malloc(bytes ? bytes : 1);
}

}  // namespace

// None is inlined: the compiler would take them for mismatched pairs.
[[gnu::noinline]] void* operator new(std::size_t bytes) {
  if (void* const block = allocate(bytes)) return block;
  throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(std::size_t bytes, std::nothrow_t const&) noexcept {
  return allocate(bytes);
}
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, std::size_t) noexcept {
  std::free(block);
}

TEST(NewSession, LeavesNothingWhereverMemoryEnds) {
  testsupport::TemporaryFolder const folder;
  Orvi::FileSpecifier const pages = testsupport::specifier(folder / "pages");
  // An existing session would simply be returned, and nothing would be allocated.
  deleteORVISession();
  bool hasFailed = true;
  for (int failAt = 1; hasFailed; ++failAt) {
    untilFailure = failAt;
    bool isMade = false;
    try {
      newORVISession(pages, 1000);
      isMade = true;
    } catch (std::bad_alloc const&) {
    } catch (Orvi::ORVIException* thrown) {
      delete thrown;
    }
    // The countdown is read before it is switched off, and switched off before the checks, which
    // allocate too. If it has not reached 0, creation needed fewer allocations than failAt, and
    // the loop ends.
    hasFailed = untilFailure == 0;
    untilFailure = 0;
    EXPECT_EQ(Orvi::gpSession != nullptr, isMade) << failAt;
    deleteORVISession();
    EXPECT_TRUE(std::filesystem::is_empty(folder.path())) << failAt;
  }
}
