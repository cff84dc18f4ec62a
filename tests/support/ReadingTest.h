#pragma once

#include <memory>
#include <string>

#include "core/base/ORVIException.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "tests/support/Bytes.h"
#include "tests/support/SessionTest.h"

namespace testsupport {

/// Names the cases of a table after their `name`.
inline constexpr auto byName = [](auto const& info) {
  return std::string(info.param.name);
};

/// The first frame of a file, as its codec delivers it.
struct ReadFrame {
  std::unique_ptr<Orvi::ReadImageFileInterface> file;
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> frame;  // null: there is none
  Bytes palette;
  Bytes pixels;  // of the rows before the one that threw, without padding
  std::unique_ptr<Orvi::ORVIException> thrown;

  /// The number of what was thrown if it is an `Exception`, else -1.
  template <typename Exception>
  int thrownType() const {
    auto* const numbered = dynamic_cast<Exception*>(thrown.get());
    return numbered ? static_cast<int>(numbered->getExceptionType()) : -1;
  }
};

/// Takes the open file.
ReadFrame readFrame(Orvi::ReadImageFileInterface* file);

/// Hands a codec files that are written out in the test.
class ReadingTest : public SessionTest {
 protected:
  /// `name` is the one that the files get.
  ReadingTest(std::unique_ptr<Orvi::ImageFormatCodec> codec, char const* name);

  int probe(Bytes const& file);
  ReadFrame read(Bytes const& file);
  /// The left edge that a frame reports beside a world file whose pixels are 2 wide and
  /// whose first one is centred at 100; 0 without a correlation.
  double placeBesideWorldFile(Bytes const& file);
  /// Reads the file with bits of each byte flipped in turn. Cut anywhere, it must fail or
  /// give all its pixels.
  void expectToSurviveDamage(Bytes const& file);

  std::unique_ptr<Orvi::ImageFormatCodec> const codec_;
  std::filesystem::path const path_;
};

}  // namespace testsupport
