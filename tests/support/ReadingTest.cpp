/*
 * Writes bytes to a file in the test's folder, has the codec open it, and gathers palette, pixels
 * and what was thrown into a ReadFrame. readFrame() does the gathering; read() puts a fresh file
 * before it, and the checks for damage and for world files are built on read().
 */
#include "tests/support/ReadingTest.h"

#include <algorithm>

#include "core/base/DataBuffer.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "tests/support/Thrown.h"

namespace testsupport {

ReadFrame readFrame(Orvi::ReadImageFileInterface* file) {
  ReadFrame read;
  read.file.reset(file);
  // `read` lives outside the lambda, so what was gathered before a throw is kept. An ASSERT inside
  // leaves only the lambda.
  read.thrown = thrownBy([&] {
    read.frame.reset(file->getFrame(0));
    if (!read.frame) return;
    read.palette.resize(3 * read.frame->numPaletteEntries());
    read.frame->getPaletteEntries(read.frame->numPaletteEntries(), read.palette.data());
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(read.frame->getRowIterator());
    ASSERT_TRUE(rows && rows->beginReadingRows());
    Orvi::DataBuffer row(rows->rowBytes());
    for (int i = 0; i < rows->numRows(); ++i) {
      if (i > 0) rows->incrementRowPointer();
      rows->getRow(&row);
      read.pixels.insert(read.pixels.end(), row.dataPtr(),
                         row.dataPtr() + row.numBytes());
    }
    rows->doneReadingRows();
  });
  return read;
}

ReadingTest::ReadingTest(std::unique_ptr<Orvi::ImageFormatCodec> codec, char const* name)
    : codec_(std::move(codec)), path_(folder_ / name) {}

int ReadingTest::probe(Bytes const& file) {
  writeFile(path_, file);
  return codec_->isDecodableFile(specifier(path_), nullptr);
}

ReadFrame ReadingTest::read(Bytes const& file) {
  // Some file systems wait for the disk when a file is written over.
  std::filesystem::remove(path_);
  writeFile(path_, file);
  Orvi::FileSpecifier const name = specifier(path_);
  return readFrame(codec_->openImage(&name));
}

double ReadingTest::placeBesideWorldFile(Bytes const& file) {
  std::string worldFile = path_.string();
  // The last letter of the name gives way to w, so x.tif gets x.tiw. The first pixel is centred at
  // 100 and 2 wide, so its left edge is 100 - 2 / 2 = 99. The world file stays in the folder for
  // later reads of the same test.
  worldFile.back() = 'w';
  writeFile(worldFile, "2\n0\n0\n-2\n100\n200\n");
  ReadFrame first = read(file);
  first.frame.reset();
  // Each frame must have side files of its own.
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(first.file->getFrame(0));
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const place(
      frame->getProperty(Orvi::FormatCodecPropertyInterface::CorrelationProperty));
  Orvi::Point3d corner;
  if (place)
    dynamic_cast<Orvi::FormatCodecCorrelation&>(*place).getInsertionPoint(corner);
  return corner.x;
}

void ReadingTest::expectToSurviveDamage(Bytes const& file) {
  Bytes const whole = read(file).pixels;
  ASSERT_FALSE(whole.empty());
  for (std::size_t place = 0; place < file.size(); ++place) {
    // The cuts run from an empty file to one that is a single byte short.
    ReadFrame const cut = read(Bytes(file.begin(), file.begin() + place));
    EXPECT_TRUE(!cut.frame || cut.thrown || cut.pixels == whole) << place;
    // Pixels read before a failure must be the beginning of the whole image.
    EXPECT_TRUE(std::ranges::mismatch(cut.pixels, whole).in1 == cut.pixels.end())
        << place;
    // Flips the lowest, then the highest bit. The pixels aren't compared, as damage may change
    // them; the read has to come back. With the cut that makes three reads a byte, so 1000 bytes
    // take 3001 reads: keep the file small.
    for (int const bit : {0x01, 0x80}) {
      Bytes damaged = file;
      damaged[place] ^= bit;
      read(damaged);
    }
  }
}

}  // namespace testsupport
