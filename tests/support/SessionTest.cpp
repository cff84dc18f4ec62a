/*
 * Replaces the current session by one whose page file lies in the test's folder.
 */
#include "tests/support/SessionTest.h"

namespace testsupport {
namespace {

Orvi::ORVISession& replaceSession(TemporaryFolder const& folder, long long volumeBytes) {
  deleteORVISession();
  newORVISession(specifier(folder / "pages.tmp"), volumeBytes);
  return *Orvi::ORVISession::Session();
}

}  // namespace

SessionTest::SessionTest(long long volumeBytes, int memoryKilobytes)
    : session_(replaceSession(folder_, volumeBytes)) {
  session_.setTileMemoryLimit(memoryKilobytes);
}

// The session goes first: folder_ is destroyed only after this body.
SessionTest::~SessionTest() { deleteORVISession(); }

}  // namespace testsupport
