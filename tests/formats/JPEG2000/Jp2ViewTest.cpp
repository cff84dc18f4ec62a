/*
 * Checks Jp2View against samples that can be computed: each small file holds pattern() or a simple
 * change of it, and an Expected function gives the value at a place. read() sets a view and
 * gathers its lines, and samplesOf() lays out the expected values in the same order, by line, band
 * and column. MemorySource counts how often the bytes are asked for, which shows what is shared or
 * decoded again. Further tests damage, cut or inflate the files and expect a failure or a correct
 * part.
 */
#include "formats/JPEG2000/Jp2View.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "tests/formats/JPEG2000/Jp2TestFiles.h"

namespace {

using namespace jp2test;
using Area = Jp2View::Area;
using Expected = std::function<int(int x, int y, int band)>;

// The right and bottom edges belong to an area, so this is 40 by 30.
constexpr Area whole{0, 0, 39, 29};

class MemorySource : public Jp2Source {
 public:
  MemorySource(Bytes bytes, int* reads) : bytes_(std::move(bytes)), reads_(reads) {}

  std::int64_t length() const override { return std::ssize(bytes_); }

 protected:
  bool read(std::int64_t position, std::span<std::uint8_t> bytes) override {
    // Counts calls, not bytes, and only if a counter was given. It must outlive the source.
    if (reads_) ++*reads_;
    std::copy_n(bytes_.begin() + position, bytes.size(), bytes.begin());
    return true;
  }

 private:
  Bytes const bytes_;
  int* const reads_;
};

/// One that other programs can shorten. What can't be read any more holds other bytes.
class ShortenedSource : public MemorySource {
 public:
  // isCut is held by reference, so a test can cut the file and restore it while images are open.
  // length() keeps its old value.
  ShortenedSource(Bytes bytes, bool const& isCut, int* reads = nullptr)
      : MemorySource(std::move(bytes), reads), isCut_(isCut) {}

 private:
  bool read(std::int64_t position, std::span<std::uint8_t> bytes) override {
    MemorySource::read(position, bytes);
    // The bytes are spoilt as well as refused, so a caller that overlooks the false and decodes
    // them is found out by wrong samples.
    for (std::size_t i = 0; isCut_ && i < std::min<std::size_t>(bytes.size(), 16); ++i)
      bytes[i] = std::array<std::uint8_t, 4>{0, 112, 255, 255}[i % 4];
    return !isCut_;
  }

  bool const& isCut_;
};

// Returns null when the file can't be opened.
std::unique_ptr<Jp2View> viewOf(Bytes bytes, int* reads = nullptr) {
  return Jp2View::open(std::make_unique<MemorySource>(std::move(bytes), reads));
}

/// The samples by line, band and column; none when a line fails.
Bytes read(Jp2View& view, std::vector<int> const& bands, Area area,
           Orvi::Size size = {}) {
  // Without a size the area is read pixel for pixel.
  if (size.width == 0) size = {area.right - area.left + 1, area.bottom - area.top + 1};
  if (!view.setView(bands, area, size)) return {};
  Bytes samples(bands.size() * size.width * size.height);
  std::vector<std::uint8_t*> lines(bands.size());
  for (std::uint8_t* next = samples.data(); next != samples.data() + samples.size();) {
    // Gives each band the next stretch of the buffer, so two bands of width 40 get offsets 0 and
    // 40, and the next line starts at 80.
    for (std::uint8_t*& line : lines) line = std::exchange(next, next + size.width);
    if (!view.readLine(lines)) return {};
  }
  return samples;
}

Bytes samplesOf(Expected const& expected, std::vector<int> const& bands, Area area) {
  Bytes samples;
  for (int y = area.top; y <= area.bottom; ++y)
    for (int const band : bands)
      for (int x = area.left; x <= area.right; ++x)
        samples.push_back(expected(x, y, band));
  return samples;
}

int largestDifference(Bytes const& a, Bytes const& b) {
  // More than two bytes can differ by, so a failed read, which is empty, exceeds any tolerance
  // used here.
  if (a.size() != b.size()) return 256;
  int largest = 0;
  for (std::size_t i = 0; i < a.size(); ++i)
    largest = std::max(largest, std::abs(a[i] - b[i]));
  return largest;
}

/// The 4-bit file with the colours of `paletteColour`, in columns of 8, 16 and 6 bits.
Bytes paletteFile(Bytes const& map = box("cmap", {0, 0, 1, 0, 0, 0, 1, 1, 0, 0, 1, 2})) {
  // 16 entries in three columns, each depth stored less one: 7, 15 and 5.
  Bytes entries{0, 16, 3, 7, 15, 5};
  // The 16-bit column is 255 - i and a low byte of 77, which must drop out. In the 6-bit column 63
  // has to become 255.
  for (std::uint8_t i = 0; i < 16; ++i)
    entries = joined({entries,
                      {i, static_cast<std::uint8_t>(255 - i), 77,
                       static_cast<std::uint8_t>(i % 2 * 63)}});
  return wrapped("4-bits.j2k", joined({box("pclr", entries), map}));
}

int paletteColour(int x, int y, int band) {
  // The file keeps the upper four bits of the pattern. At (7, 5) that is 31 / 16 = 1, and so the
  // colour 1, 254, 255.
  int const index = pattern(x, y, 0) / 16;
  return band == 0 ? index : band == 1 ? 255 - index : index % 2 * 255;
}

int subsampled(int x, int y, int band) {
  // The second and third band have a sample for each two by two pixels, taken at the even column
  // and row.
  return band == 0 ? pattern(x, y, 0) : pattern(x & ~1, y & ~1, band);
}

/// The second half of the packet headers stands before the first.
Bytes withPacketHeadersInTurn() {
  Bytes const all = bytesOf("packed-headers.j2k");
  constexpr std::uint8_t marker[] = {0xff, 0x60};
  auto const segment = std::ranges::search(all, marker).begin();
  // The marker, the length and the number of the segment take 2 + 2 + 1 bytes.
  auto const contents = segment + 5;
  auto const end = segment + 2 + CodecSupport::loadBig<std::uint16_t>(&segment[2]);
  auto const middle = contents + 3;  // within the length of the first tile's
  auto const part = [&](std::uint8_t number, auto from, auto to) {
    // The length counts itself and the number, hence the 3. Its high byte is fixed at 0, so a part
    // may hold at most 252 bytes.
    Bytes const head{0xff, 0x60, 0, static_cast<std::uint8_t>(to - from + 3), number};
    return joined({head, Bytes(from, to)});
  };
  return joined({Bytes(all.begin(), segment), part(1, middle, end),
                 part(0, contents, middle), Bytes(end, all.end())});
}

/// Without its end marker, and without the number of its tile's parts.
Bytes endingBehindItsTile() {
  Bytes bytes = bytesOf("rgb.j2k");
  constexpr std::uint8_t marker[] = {0xff, 0x90};
  // Before the number of parts stand the marker, the length, the tile, the length of the part and
  // its own number: 2 + 2 + 2 + 4 + 1 = 11 bytes.
  std::ranges::search(bytes, marker).begin()[11] = 0;
  bytes.erase(bytes.end() - 2, bytes.end());
  return bytes;
}

struct FileCase {
  char const* name;
  // A function, so that the file is read when its test runs and not while the tests are being
  // registered.
  std::function<Bytes()> bytes;
  int bands;
  Expected expected = pattern;
};

auto file(char const* name) {
  return [name] { return bytesOf(name); };
}

class Jp2Files : public testing::TestWithParam<FileCase> {};

TEST_P(Jp2Files, GiveAnyAreaAndBandsExactly) {
  auto const view = viewOf(GetParam().bytes());
  ASSERT_TRUE(view);
  EXPECT_EQ(view->size(), Orvi::Size(40, 30));
  int const last = GetParam().bands - 1;
  ASSERT_EQ(view->numBands(), last + 1);
  // The bands are asked for out of order. With a single band the last list is 0, 0, 0, so the same
  // band must fill three lines.
  for (std::vector<int> const& bands : {std::vector{last}, {0}, {last, 0, last / 2}})
    for (Area const area :
         {Area{39, 29, 39, 29}, Area{37, 28, 38, 29}, whole, Area{11, 16, 29, 17}})
      EXPECT_EQ(read(*view, bands, area), samplesOf(GetParam().expected, bands, area));
}

// FourBits expects 17 times the stored value, which spreads 0 to 15 over 0 to 255. In
// ATileWithoutSamples the samples lie at even columns, so a tile with column 39 alone has none and
// shows 128.
INSTANTIATE_TEST_SUITE_P(
    Jp2View, Jp2Files,
    testing::Values(
        FileCase{"Transformed", file("rgb.j2k"), 3},
        FileCase{"TilesInPartsWithAnOffset", file("tiles.j2k"), 4},
        FileCase{"PacketHeadersSetApart", file("packed-headers.j2k"), 1},
        FileCase{"PacketHeadersInTurn", withPacketHeadersInTurn, 1},
        FileCase{"HighThroughput", file("high-throughput.j2k"), 3},
        FileCase{"NoEndMarker", endingBehindItsTile, 3},
        FileCase{
            "ATileWithoutSamples", file("empty-tile.j2k"), 1,
            [](int x, int y, int) { return x == 39 ? 128 : pattern(x & ~1, y & ~1, 0); }},
        FileCase{"TwelveBits", file("12-bits.j2k"), 1},
        FileCase{"Signed", file("signed.j2k"), 1},
        FileCase{"FourBits", file("4-bits.j2k"), 1,
                 [](int x, int y, int) { return pattern(x, y, 0) / 16 * 17; }},
        FileCase{"Subsampled", file("subsampled.j2k"), 3, subsampled},
        FileCase{"Palette", [] { return paletteFile(); }, 3, paletteColour},
        FileCase{"PaletteWithoutAMap", [] { return paletteFile({}); }, 3, paletteColour},
        FileCase{"AlphaBlueGreenRed",
                 [] {
                   // Each entry is a channel, its type and its colour. Channel 0 is the opacity,
                   // and 1, 2 and 3 are blue, green and red, so band 0 is read from channel 3.
                   return wrapped("tiles.j2k",
                                  box("cdef", {0, 4, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0,
                                               3, 0, 2, 0, 0, 0, 2, 0, 3, 0, 0, 0, 1}));
                 },
                 4, [](int x, int y, int band) { return pattern(x, y, 3 - band); }}),
    [](auto const& info) { return info.param.name; });

TEST(Jp2View, TurnsYccIntoRgbWhereTheHeaderSaysSo) {
  // The 1 says that the colour space is given by number, and 18 is sYCC.
  auto const view =
      viewOf(wrapped("subsampled.j2k", box("colr", {1, 0, 0, 0, 0, 0, 18})));
  Expected const rgb = [](int x, int y, int band) {
    double const blue = subsampled(x, y, 1) - 128, red = subsampled(x, y, 2) - 128;
    double const shifts[] = {1.402 * red, -0.344136 * blue - 0.714136 * red,
                             1.772 * blue};
    return std::clamp(static_cast<int>(subsampled(x, y, 0) + shifts[band] + 0.5), 0, 255);
  };
  // Blue alone still needs the brightness as well, so a single band must not be passed through
  // unconverted.
  for (std::vector<int> const& bands : {std::vector{2}, {0, 1, 2}})
    EXPECT_LE(largestDifference(read(*view, bands, whole), samplesOf(rgb, bands, whole)),
              1);
}

TEST(Jp2View, ReducedAreasShowTheSamePlace) {
  for (char const* const name : {"rgb.j2k", "tiles.j2k"})
    for (Area const area : {whole, Area{9, 5, 32, 28}})
      for (Orvi::Size const size :
           {Orvi::Size(20, 15), {17, 11}, {6, 5}, {23, 2}, {1, 1}}) {
        // Pixel x covers stepX samples, so its centre lies at left + (x + 0.5) * stepX - 0.5. With
        // 40 columns on 20 pixels the first centre is 0.5. The 1 added below is the middle of x *
        // y % 3.
        double const stepX = (area.right - area.left + 1.0) / size.width;
        double const stepY = (area.bottom - area.top + 1.0) / size.height;
        Expected const centre = [&](int x, int y, int band) {
          return static_cast<int>(2 * (area.left + (x + 0.5) * stepX - 0.5) +
                                  3 * (area.top + (y + 0.5) * stepY - 0.5)) +
                 20 * band + 1;
        };
        // Where a sample is a pixel, it lies in the corner of what it stands for.
        double const tolerance = stepX == 2 || stepX == 4 ? 3 * stepX : 3;
        // With both steps at 2 the corner is half a sample from the centre each way, which makes
        // 0.5 * 2 + 0.5 * 3 = 2.5 levels, well within 6.
        EXPECT_LE(largestDifference(
                      read(*viewOf(bytesOf(name)), {2, 0}, area, size),
                      samplesOf(centre, {2, 0}, {0, 0, size.width - 1, size.height - 1})),
                  tolerance)
            << name << ' ' << area.left << ' ' << size.width;
      }
}

TEST(Jp2View, APixelIsASampleWhereTheSizeIsRounded) {
  auto const view = viewOf(bytesOf("rgb.j2k"));
  // 36 by 24 on 9 by 6 is a step of exactly 4. The areas below give steps from 3.8 to 4.4, which
  // have to be treated as the same 4.
  Bytes const samples = read(*view, {0}, {0, 0, 35, 23}, {9, 6});
  for (int const more : {-1, 1, 2})
    EXPECT_EQ(read(*view, {0}, {0, 0, 35 + more, 23 + more}, {9, 6}), samples) << more;
}

TEST(Jp2View, TheLastLineOfAnImageIsNeverLeftOut) {
  auto const view = viewOf(bytesOf("rgb.j2k"));
  // Each of these has a sample more below than the seven rows that are wanted.
  for (auto const& [area, isMean] : {std::pair(whole, true), {{0, 0, 39, 28}, false}}) {
    // Eight rows show the samples themselves, one for each four lines, and so serve as the measure
    // for the seven.
    Bytes const samples = read(*view, {0}, area, {10, 8});
    Bytes const rounded = read(*view, {0}, area, {10, 7});
    for (int x = 0; x < 10; ++x) {
      int const last = samples[60 + x], over = samples[70 + x];
      EXPECT_EQ(rounded[60 + x], isMean ? (last + over + 1) / 2 : last) << x;
    }
  }
}

TEST(Jp2View, ReducedAreasShowNothingOfWhatLiesBesideThem) {
  auto const view = viewOf(bytesOf("cross.j2k"));
  for (int cut = 0; cut < 4; ++cut)  // where samples lie in the area
    for (Area const area : {Area{cut, cut, 11, 11}, Area{17, 17, 39 - cut, 29 - cut}}) {
      int const columns = area.right - area.left + 1, rows = area.bottom - area.top + 1;
      for (int width = 1; width <= columns; ++width)
        for (int height = 1; height <= rows; ++height)
          EXPECT_GT(std::ranges::min(read(*view, {0}, area, {width, height})), 170)
              << area.left << ' ' << area.right << ' ' << width << ' ' << height;
    }
}

TEST(Jp2View, ColoursOfAPaletteAreAveragedNotItsIndices) {
  Expected const mean = [](int x, int y, int band) {
    // The 2 rounds the quotient. Two odd and two even indices give (510 + 2) / 4 = 128, whereas
    // the colour of a mean index could only be 0 or 255.
    int sum = 2;
    for (int i = 0; i < 4; ++i) sum += paletteColour(2 * x + i % 2, 2 * y + i / 2, band);
    return sum / 4;
  };
  EXPECT_EQ(read(*viewOf(paletteFile()), {2}, whole, {20, 15}),
            samplesOf(mean, {2}, {0, 0, 19, 14}));
}

TEST(Jp2View, LinesOfOneBitStayWhenTheyGetSmaller) {
  Bytes const half = read(*viewOf(bytesOf("lines.j2k")), {0}, whole, {20, 15});
  // A dark pixel and a white one average to 128. Picking one of the two would make the line black
  // or lose it.
  for (int i = 0; i < 300; ++i) EXPECT_EQ(half[i], i % 20 % 4 == 1 ? 128 : 255) << i;
}

TEST(Jp2View, EnlargingRepeatsPixels) {
  Expected const repeated = [](int x, int y, int) {
    return pattern(10 + x / 3, 4 + y / 2, 1);
  };
  // 5 by 6 pixels become 15 by 12, so each is shown three times across and twice down.
  EXPECT_EQ(read(*viewOf(bytesOf("rgb.j2k")), {1}, {10, 4, 14, 9}, {15, 12}),
            samplesOf(repeated, {1}, {0, 0, 14, 11}));
}

TEST(Jp2View, ALargeTileIsReadInStrips) {
  Expected const dots = [](int x, int y, int band) {
    // Dots this far apart leave most of the image flat, yet each has a value of its own place and
    // band, so a strip put in the wrong position shows.
    return x % 509 == 0 && y % 255 == 0 ? x / 20 + y / 20 + 4 * band : 128;
  };
  auto const view = viewOf(bytesOf("large.j2k"));
  for (Area const area : {Area{2030, 2030, 2599, 2299}, Area{1000, 250, 1030, 1030},
                          Area{0, 500, 2599, 1540}}) {
    EXPECT_TRUE(read(*view, {0, 2}, area) == samplesOf(dots, {0, 2}, area));
    // A step of 16 in a region without dots, read on the same view to see that nothing of the
    // large area lingers. Two bands of 2 by 2 make 8 samples.
    EXPECT_EQ(read(*view, {0, 2}, {20, 20, 51, 51}, {2, 2}), Bytes(8, 128));
  }
}

TEST(Jp2View, ViewsOfAnImageShareWhatTheyDecoded) {
  int reads = 0;
  auto const image =
      Jp2Image::open(std::make_unique<MemorySource>(bytesOf("tiles.j2k"), &reads));
  auto const readsFor = [&](int band, Area area) {
    reads = 0;
    Jp2View view(image);
    EXPECT_EQ(read(view, {band}, area), samplesOf(pattern, {band}, area));
    return reads;
  };
  // These calls depend on their order. The first decodes only a corner of the tile, so the second
  // still has to read. That one brings in the rest, and the third needs no reads. Another band has
  // to be read for itself.
  readsFor(1, {0, 0, 2, 1});  // a small part alone
  EXPECT_GT(readsFor(1, {0, 2, 2, 3}), 0);
  EXPECT_EQ(readsFor(1, {5, 0, 11, 9}), 0);
  EXPECT_GT(readsFor(2, {5, 0, 11, 9}), 0);
}

TEST(Jp2View, RowsCostTheSameUpwardsAndDownwards) {
  int reads = 0;
  auto const readsInOrder = [&](bool isUpwards) {
    auto const image =
        Jp2Image::open(std::make_unique<MemorySource>(bytesOf("large.j2k"), &reads));
    // Set back after opening, so that only the reads for rows count. The image is new for each
    // direction and has nothing decoded yet.
    reads = 0;
    for (int i = 0; i < 23; ++i) {
      // 23 bands of 100 rows make up the 2300 rows of the image.
      int const top = 100 * (isUpwards ? 22 - i : i);
      Jp2View view(image);
      read(view, {0}, {0, top, 2599, top + 99});
    }
    return reads;
  };
  int const downwards = readsInOrder(false);
  EXPECT_LE(readsInOrder(true), downwards);
}

TEST(Jp2View, OthersLeaveAloneWhatWasDecodedAhead) {
  int reads = 0;
  auto const readsWhile = [&](std::int64_t othersLeave) {
    reads = 0;
    auto const view = viewOf(bytesOf("tiles.j2k"), &reads);
    Bytes line(40);
    EXPECT_TRUE(view->setView(std::array{0}, whole, {40, 30}));
    // Empties the store after each line, as other images in need of room would. If the view relied
    // on the store for what it has ahead, leaving nothing would cost more reads than leaving 1
    // MiB.
    while (view->readLine(std::array{line.data()}))
      Jp2BlockStore::get().shrinkTo(othersLeave);
    return reads;
  };
  EXPECT_EQ(readsWhile(0), readsWhile(1 << 20));
}

TEST(Jp2View, WhatFailedIsTriedAgainAlone) {
  bool isCut = false;
  int reads = 0;
  auto const image = Jp2Image::open(
      std::make_unique<ShortenedSource>(bytesOf("tiles.j2k"), isCut, &reads));
  auto const readsToFail = [&](Area area) {
    Jp2View view(image);
    Bytes line(40);
    EXPECT_TRUE(view.setView(std::array{0}, area,
                             {area.right - area.left + 1, area.bottom - area.top + 1}));
    // Set back after setView, so only the reads of the failing line count.
    reads = 0;
    EXPECT_FALSE(view.readLine(std::array{line.data()}));
    return reads;
  };
  EXPECT_TRUE(Jp2View(image).setView(std::array{0}, whole, {40, 30}));  // finds the tiles
  isCut = true;
  readsToFail(whole);
  // The first attempt may have read several tiles together. The next one must take no more reads
  // than the first tile needs by itself.
  EXPECT_EQ(readsToFail(whole), readsToFail({0, 0, 11, 16}));
}

TEST(Jp2View, KnowsTheTilesThatAnotherOfTheSameImageFound) {
  int reads = 0;
  auto const image =
      Jp2Image::open(std::make_unique<MemorySource>(bytesOf("tiles.j2k"), &reads));
  Jp2View first(image), second(image);
  auto const readsOf = [&](Jp2View& view) {
    reads = 0;
    EXPECT_EQ(read(view, {1}, whole), samplesOf(pattern, {1}, whole));
    return reads;
  };
  int const before = readsOf(first);
  // Both views exist before the first one reads, so what it finds has to reach the second through
  // the image.
  EXPECT_LT(2 * readsOf(second), before);
}

TEST(Jp2View, RefusesWhatIsNotInTheImageAndThenHasNoLines) {
  auto const view = viewOf(bytesOf("rgb.j2k"));
  std::uint8_t line[40];
  auto const isRefused = [&](std::vector<int> const& bands, Area area, Orvi::Size size) {
    // A valid view is set first, so the failing readLine shows that a refusal also drops the view
    // before it. The plus turns the array into a pointer.
    return view->setView(std::array{0}, whole, {40, 30}) &&
           !view->setView(bands, area, size) && !view->readLine(std::array{+line});
  };
  // One step outside on each of the four sides, and then a right edge before the left and a bottom
  // above the top.
  for (Area const area : {Area{-1, 0, 5, 5}, Area{0, -1, 5, 5}, Area{0, 0, 40, 5},
                          Area{0, 0, 5, 30}, Area{6, 0, 5, 5}, Area{0, 6, 5, 5}})
    EXPECT_TRUE(isRefused({0}, area, {2, 2}));
  // The file has the bands 0 to 2, and an empty list is refused too.
  for (std::vector<int> const& bands : {std::vector{3}, {-1}, {}})
    EXPECT_TRUE(isRefused(bands, whole, {2, 2}));
  EXPECT_TRUE(isRefused({0}, whole, {0, 2}));
}

TEST(Jp2View, ASizeThatTheHeaderContradictsIsDamage) {
  auto const isOpened = [](std::uint8_t height) {
    // The box holds the height, the width of 40, three components and their depth of 8 bits,
    // stored as 7. The code stream itself is 30 high.
    return viewOf(wrapped("rgb.j2k", box("ihdr", {0, 0, 0, height, 0, 0, 0, 40, 0, 3, 7,
                                                  7, 0, 0}))) != nullptr;
  };
  EXPECT_TRUE(isOpened(30));
  EXPECT_FALSE(isOpened(31));
}

TEST(Jp2View, ACutFileGivesItsWholeTilesAndNoOthers) {
  Bytes const all = bytesOf("tiles.j2k");
  Area const firstTile{0, 0, 11, 16};
  // Stops before the last two bytes, since a file that lacks only its end marker is still read in
  // full.
  for (std::size_t length = 0; length < all.size() - 2; length += 7) {
    auto const view = viewOf(Bytes(all.begin(), all.begin() + length));
    if (!view) continue;
    EXPECT_TRUE(read(*view, {0}, whole).empty()) << length;
    Bytes const first = read(*view, {0}, firstTile);
    // An early cut may leave the first tile empty but never wrong. Past half of the file it has to
    // be there.
    if (!first.empty() || length > all.size() / 2) {
      EXPECT_EQ(first, samplesOf(pattern, {0}, firstTile)) << length;
    }
  }
}

TEST(Jp2View, AFileThatGetsShorterFails) {
  bool isCut = false;
  auto const image =
      Jp2Image::open(std::make_unique<ShortenedSource>(bytesOf("large.j2k"), isCut));
  Jp2View first(image), second(image);
  Area const all{0, 0, first.size().width - 1, first.size().height - 1};
  Area const corner{all.right - 7, all.bottom - 7, all.right, all.bottom};
  // Decoded while the file is sound, so the corner is known to the image when the second view
  // fails.
  Bytes const before = read(first, {0}, corner);
  isCut = true;
  EXPECT_TRUE(read(second, {0, 1, 2}, all).empty());
  isCut = false;
  // After the failure the corner must be what it was, with none of the spoilt bytes kept for later
  // readers.
  EXPECT_EQ(read(second, {0}, corner), before);
}

TEST(Jp2View, ChangedBytesGiveAPictureOrAFailure) {
  for (Bytes const& sound :
       {paletteFile(), bytesOf("packed-headers.j2k"), bytesOf("subsampled.j2k")})
    for (std::size_t i = 0; i < 260; ++i)
      for (int const bits : {0x01, 0x82}) {
        Bytes changed = sound;
        changed[i] ^= bits;
        if (auto const view = viewOf(changed)) {
          // The samples aren't compared. What is asked is that each changed file is refused or
          // read to an end, in full size and reduced.
          read(*view, {view->numBands() - 1}, {0, 0, 20, 20});
          read(*view, {0}, {0, 0, 20, 20}, {5, 5});
        }
      }
}

TEST(Jp2View, TilesThatWouldTakeGigabytesOrMinutesFail) {
  for (auto const& [name, width, tileSide] : {std::tuple("rgb.j2k", 400'000, 400'000),
                                              {"rgb.j2k", 4'000'000, 16'000},
                                              {"high-throughput.j2k", 20'000, 20'000}}) {
    Bytes huge = bytesOf(name);
    // The width stands at 8, behind two markers, the length of the segment and its capabilities.
    CodecSupport::storeBig<std::uint32_t>(&huge[8], width);
    for (int const offset : {12, 24, 28})  // the height, and the sides of a tile
      CodecSupport::storeBig<std::uint32_t>(&huge[offset], tileSide);
    auto const view = viewOf(huge);
    // Opening reads just the headers and must succeed. It is the reading that fails, even for an
    // area of 40 by 30.
    ASSERT_TRUE(view);
    EXPECT_TRUE(read(*view, {0}, whole).empty()) << width;
  }
}

TEST(Jp2View, PartsAndHeadersThatWouldTakeMinutesAreDamage) {
  Bytes const sound = bytesOf("rgb.j2k");
  for (int const parts : {255, 256}) {
    Bytes file(sound.begin(), sound.end() - 2);
    // The file already has part 0, so parts - 1 are added. Each is empty: its length of 14 is the
    // 12 bytes of its header and the 2 of the marker behind it.
    for (int i = 1; i < parts; ++i)
      file = joined({file,
                     {0xFF, 0x90, 0, 10, 0, 0, 0, 0, 0, 14, std::uint8_t(i), 0},
                     {0xFF, 0x93}});
    auto const view = viewOf(joined({file, {0xFF, 0xD9}}));
    EXPECT_EQ(read(*view, {0}, whole).empty(), parts > 255);
  }

  for (int const bytes : {3000, 4000}) {
    // The two bytes that open the file, the marker and then the segment with the image's size,
    // whose length has its low byte at 5.
    std::size_t const behindSize = 4 + sound[5];
    Bytes capabilities{0xFF, 0x50, std::uint8_t(bytes >> 8), std::uint8_t(bytes)};
    // The length counts itself but not the marker, hence the 2. The rest is filled with zeros.
    capabilities.resize(2 + bytes);
    Bytes file = joined({Bytes(sound.begin(), sound.begin() + behindSize), capabilities,
                         Bytes(sound.begin() + behindSize, sound.end())});
    // The image grows but its tile doesn't, which makes 255 * 255 = 65025 tiles.
    for (int const offset : {8, 12})  // 255 tiles each way
      CodecSupport::storeBig<std::uint32_t>(
          &file[offset], 255 * CodecSupport::loadBig<std::uint32_t>(&file[offset]));
    EXPECT_EQ(viewOf(file) == nullptr, bytes > 3000);
  }
}

}  // namespace
