#pragma once

#include <algorithm>
#include <string>

#include "tests/support/ByName.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/SessionTest.h"

namespace testsupport {

/// Hands a codec one file, whose bytes are written out in the test. What it opens are
/// `OpenFrame`s; for several files or a stream, take those alone.
template <typename Codec>
class CodecFileTest : public SessionTest {
 protected:
  int probe(Bytes const& bytes) {
    save(bytes);
    return codec_.isDecodableFile(file_, nullptr);
  }

  /// Opens the file as it is.
  OpenFrame open(int index = 0) const { return {codec_, file_, index}; }
  OpenFrame open(Bytes const& bytes, int index = 0) const {
    save(bytes);
    return open(index);
  }

  /// The left edge that a frame reports beside a world file whose pixels are 2 wide and
  /// whose first one is centred at 100; 0 without a correlation.
  double placeBesideWorldFile(Bytes const& file) {
    std::string worldFile = path_.string();
    worldFile.back() = 'w';
    writeFile(worldFile, "2\n0\n0\n-2\n100\n200\n");
    OpenFrame frame = open(file);
    // Each frame must have side files of its own.
    frame.frame.reset();
    frame.frame.reset(frame.file->getFrame(0));
    std::unique_ptr<Orvi::FormatCodecPropertyInterface> const place(
        frame.frame->getProperty(
            Orvi::FormatCodecPropertyInterface::CorrelationProperty));
    return place ? placeOf(dynamic_cast<Orvi::FormatCodecCorrelation&>(*place))[0] : 0;
  }

  /// Cuts the file at every length and flips bits of every byte. A cut file must fail or
  /// give all pixels, unless its length decides how they lie. All else is judged by the
  /// sanitizers and the time limit.
  void expectToSurviveDamage(Bytes const& whole, bool isLaidOutByLength = false) {
    Bytes const pixels = open(whole).pixels();
    ASSERT_FALSE(pixels.empty());
    for (std::size_t place = 0; place < whole.size(); ++place) {
      Bytes read;
      bool const isRead = readsDamaged(Bytes(whole.begin(), whole.begin() + place), read);
      if (!isLaidOutByLength) {
        EXPECT_TRUE(!isRead || read == pixels) << place;
        EXPECT_TRUE(std::ranges::mismatch(read, pixels).in1 == read.end()) << place;
      }
      for (int const bit : {0, static_cast<int>(place % 7), 7}) {
        Bytes flipped = whole;
        flipped[place] ^= 1 << bit;
        readsDamaged(flipped, read);
      }
    }
  }

  Codec const codec_{};
  std::filesystem::path const path_ =
      folder_ / ("picture." + std::string(Codec::facts.extensions, 0, 3));
  Orvi::FileSpecifier const file_ = specifier(path_);

 private:
  void save(Bytes const& bytes) const {
    // Some file systems wait for the disk when a file is written over.
    std::filesystem::remove(path_);
    writeFile(path_, bytes);
  }

  /// Whether the first frame gives all its rows. The others are read, too.
  bool readsDamaged(Bytes const& file, Bytes& pixels) {
    bool isRead = false;
    int numFrames = 0;
    probe(file);
    thrownBy([&] {
      OpenFrame const first = open();
      numFrames = first.file->numFrames();
      if (first.frame) first.palette();
      if (auto const rows = first.rowIterator()) {
        first.read(*rows, pixels);
        isRead = true;
      }
    });
    thrownBy([&] {
      for (int i = 1; i < numFrames; ++i) open(i).pixels();
    });
    return isRead;
  }
};

}  // namespace testsupport
