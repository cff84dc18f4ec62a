/*
 * Stops three transforms while their constructors fill a temporary image, and expects an exception
 * instead of a half-filled result. The fixture is itself the progress callback, so it is
 * registered before the transforms run and taken out of the session afterwards. The last check is
 * that the inputs were freed despite the exceptions.
 */
#include <functional>
#include <memory>

#include "core/model/RgbGrayModel.h"
#include "core/session/ProgressCallbackInterface.h"
#include "core/transform/Orient.h"
#include "core/transform/ReorientFilter.h"
#include "core/transform/TiledYShear.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::MemoryRows;

namespace {

class StoppedFill : public testsupport::SessionTest, public ProgressCallbackInterface {
  // Returning false asks for a stop: with 20 rows this happens once 10 are done.
  bool onProcessRow(int done, int all) override { return done < all / 2; }
};

TEST_F(StoppedFill, OfATemporaryImageThrows) {
  RgbGrayModel const gray;
  std::function<void(RowProviderInterface*)> const makers[] = {
      [](auto* rows) { ReorientFilter(rows, OrientationHalfTurn); },
      [](auto* rows) { Orient(rows, OrientationHalfTurn); },
      [&](auto* rows) {
        TiledYShear(rows, 0.5, ImagePixel(gray.pixelType()), false, true);
      }};
  session_.registerProgressCallback(this);
  for (Size const size : {Size(20, 20), Size(1200, 600)})
    for (auto const& make : makers)
      EXPECT_NE(testsupport::thrownBy([&] { make(new MemoryRows(size, gray)); }),
                nullptr);
  session_.registerProgressCallback(nullptr);
  EXPECT_EQ(MemoryRows::alive(), 0);
}

}  // namespace
