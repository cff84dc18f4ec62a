#pragma once

#include <gtest/gtest.h>

#include "core/session/ORVISession.h"
#include "tests/support/TemporaryFolder.h"

namespace testsupport {

/// A session of the test's own, in place of the one that loading the library made:
/// page file in a folder that goes afterwards, little tile memory if asked.
class SessionTest : public testing::Test {
 protected:
  /// `volumeBytes` bounds the page file (0: the disk does), `memoryKilobytes` the tiles.
  explicit SessionTest(long long volumeBytes = 0, int memoryKilobytes = 65536);
  ~SessionTest() override;

  TemporaryFolder const folder_;
  Orvi::ORVISession& session_;
};

}  // namespace testsupport
