/*
 * Walks the list of side files offered for an image and checks which kinds appear, in what order
 * and which count as valid, once for reading and once for writing.
 */
#include "formats/common/geo/CorrelationPropertySetIterator.h"

#include <memory>
#include <string>
#include <vector>

#include "core/property/FormatCodecExternalCorrelation.h"
#include "tests/support/MemoryCodec.h"
#include "tests/support/SessionTest.h"
#include "tests/support/TemporaryFolder.h"

namespace {

using namespace Orvi;

using CorrelationPropertySetIteratorTest = testsupport::SessionTest;

/// The extension of each side file, with "!" behind those that are valid.
std::vector<std::string> sideFiles(CorrelationPropertySetIterator& list) {
  std::vector<std::string> extensions;
  // start() goes back to the first entry, so the same list can be walked twice, as the test does
  // with none.
  for (list.start(); !list.endOfList(); list.step()) {
    // The cast to a reference throws std::bad_cast if the list offers another kind of property,
    // which fails the test.
    auto const& correlation =
        dynamic_cast<FormatCodecExternalCorrelation&>(*list.openProperty());
    StringBuffer extension;
    correlation.getFileExtension(extension);
    extensions.push_back(extension.toUtf8() + (correlation.isValid() ? "!" : ""));
  }
  return extensions;
}

TEST_F(CorrelationPropertySetIteratorTest, OffersTheSideFilesOfAnImage) {
  testsupport::MemoryCodec const codec;
  FileSpecifier const image = testsupport::specifier(folder_ / "a.tif");
  CorrelationPropertySetIterator none(CorrelationPropertySetIterator::Read, codec, image,
                                      nullptr);
  // Reading offers three candidates even when no side file exists; they are just not valid.
  EXPECT_EQ(sideFiles(none).size(), 3u);
  for (std::string const& extension : sideFiles(none))
    EXPECT_FALSE(extension.ends_with("!"));

  testsupport::writeFile(folder_ / "a.tfw", "1\n0\n0\n-1\n0\n0\n");
  // A new list is built after the file was written, so the result does not depend on when a list
  // looks for its files.
  CorrelationPropertySetIterator found(CorrelationPropertySetIterator::Read, codec, image,
                                       nullptr);
  EXPECT_EQ(sideFiles(found).at(0), "tfw!");

  CorrelationPropertySetIterator output(CorrelationPropertySetIterator::Write, codec,
                                        image, nullptr);
  // Writing offers two kinds, and the a.tfw already on disk does not make its entry valid.
  EXPECT_EQ(sideFiles(output), (std::vector<std::string>{"tfw", ".res"}));
}

}  // namespace
