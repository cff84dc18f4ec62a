/*
 * Runs the codecs of the library through descriptors, as a host does, and checks that their
 * results agree. Bytes that are no picture must be refused under any extension, and density must
 * survive a chain from TIFF to PCX and PNG. The other tests build on WrittenFile, which writes a
 * picture into a temporary folder with the codec under test, so a test has to call write or
 * writeNoise before it opens path_. LargeFile does so in SetUp and then compares an image read on
 * demand with one filled from all rows of the same file.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <cmath>
#include <memory>
#include <numbers>
#include <set>
#include <thread>
#include <vector>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecInclusivePropertySetInterface.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/transform/ImageView.h"
#include "formats/common/text/TextTable.h"
#include "formats/OrviFormatCodecLibrary.h"
#include "tests/support/ByName.h"
#include "tests/support/Bytes.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

// All codecs in the session that loading the library made, as a host meets them.

namespace {

using namespace Orvi;
using namespace testsupport;
using Library = OrviFormatCodecLibrary;
using Rows = std::unique_ptr<RowProviderInterface>;

/// Of all codecs, with their points; also none and an unknown one.
std::set<std::string> allExtensions() {
  // A set, because codecs may share an extension and each one should be tried just once.
  std::set<std::string> extensions = {"", ".unknown"};
  for (int i = 0; i < Library::numberOfCodecs(); ++i) {
    StringBuffer text;
    for (int k = 0; k < Library::loadFormatCodec(i)->getNumExtensions(); ++k)
      if (Library::loadFormatCodec(i)->getExtensionText(k, text))
        extensions.insert('.' + text.toUtf8());
  }
  return extensions;
}

TEST(NoImage, IsRefusedUnderEveryExtension) {
  // The text grows by 45 characters a round and the numbers by 18, so 200 and 500 rounds end at
  // exactly 9000 bytes, as long as the binary samples.
  std::string text, numbers;
  while (text.size() < 9000) text += "Dear all,\nthe drawing of 12 May is attached.\n";
  while (numbers.size() < 9000) numbers += "     1     2    30";
  std::pair<char const*, Bytes> const files[] = {
      {"empty", {}},
      {"zeros", Bytes(9000)},
      {"ones", Bytes(9000, 1)},
      {"noise", randomBytes(9000, 1)},
      {"text", Bytes(text.begin(), text.end())},
      {"numbers", Bytes(numbers.begin(), numbers.end())}};
  for (auto const& [name, bytes] : files)
    for (std::string const& extension : allExtensions()) {
      // A new folder for each pair, so a single file lies in it and nothing is left over from the
      // round before.
      TemporaryFolder const folder;
      writeFile(folder / (name + extension), bytes);
      // Opening alone must throw; no rows are asked for. The name and extension are printed on
      // failure, since the loops go on after one.
      EXPECT_TRUE(thrownBy([&] {
        FileReadDescriptor const source(specifier(folder / (name + extension)));
      })) << name
          << extension;
    }
}

/// In dots an inch.
std::pair<double, double> densityOf(std::string const& path) {
  FileReadDescriptor const file(specifier(path));
  // The property belongs to the caller. The cast below is to a reference, so a property of another
  // kind throws instead of giving a null pointer.
  std::unique_ptr<FormatCodecPropertyInterface> const property(
      file.getProperty(FormatCodecPropertyInterface::DensityProperty));
  auto const& density = dynamic_cast<FormatCodecDensity&>(*property);
  double x = 0, y = 0;
  FormatCodecDensity::Units units;
  density.getValues(x, y);
  density.getUnits(units);
  // Units other than PerInch are taken as per centimetre: 78.74 × 2.54 = 199.9996. Rounding to
  // hundredths makes that 200, which lets the tests compare pairs exactly.
  double const factor = units == FormatCodecDensity::PerInch ? 1 : 2.54;
  return {std::round(x * factor * 100) / 100, std::round(y * factor * 100) / 100};
}

/// A bitonal picture, and what `setProperties` takes of `source` for it.
void writeLike(FileReadDescriptor const* source, Size size, std::string const& path,
               Library::AvailableFormats format) {
  // Size and model are fixed before setProperties, so the target can tell whether the new rows
  // have the stored size of the source. ASSERT_GT needs a function that returns void, and a
  // failure leaves only this helper, not the calling test.
  BitonalModel const model = BitonalModel::whiteBlack();
  FileWriteDescriptor target(Library::loadFormatCodec(format));
  target.setFileSpecifier(specifier(path));
  target.createImageFrame(model, size);
  target.setProperties(source);
  ASSERT_GT(target.writeImageFrame(new MemoryRows(size, model)), 0);
}

// PNG counts in whole pixels a metre: 7874 are 199.9996 dots an inch.
TEST(Density, StaysTheSameInEveryFormat) {
  TemporaryFolder const folder;
  auto const path = [&](char const* name) { return (folder / name).string(); };
  TIFF* const tiff = TIFFOpen(path("a.tif").c_str(), "w");
  TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, 8);
  TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, 4);
  TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
  TIFFSetField(tiff, TIFFTAG_ORIENTATION, ORIENTATION_RIGHTTOP);
  // The values pass through an ellipsis, where libtiff expects a double; a whole number without
  // the point would be misread. No unit is set, so TIFF's default, the inch, applies.
  TIFFSetField(tiff, TIFFTAG_XRESOLUTION, 200.0);
  TIFFSetField(tiff, TIFFTAG_YRESOLUTION, 100.0);
  for (int y = 0; y < 4; ++y) {
    // No bits per sample are set either, and TIFF's default is one, so 8 pixels fill this single
    // byte.
    char row[] = {0};
    TIFFWriteScanline(tiff, row, y, 0);
  }
  // Closing writes the directory; before that the file can't be opened for reading.
  TIFFClose(tiff);

  // It lies on its side: only rows of just the stored size are as stored.
  FileReadDescriptor const lying(specifier(path("a.tif")));
  using Density = std::pair<double, double>;
  // 8 by 4 is the stored size, so the density stays as stored: 200 across and 100 down.
  writeLike(&lying, {8, 4}, path("stored.pcx"), Library::Pcx);
  EXPECT_EQ(densityOf(path("stored.pcx")), Density(200, 100));
  // 3 by 5 is not the stored size, so these rows count as upright. The quarter turn swaps the
  // axes, and 200 by 100 becomes 100 by 200.
  writeLike(&lying, {3, 5}, path("cropped.png"), Library::Png);
  EXPECT_EQ(densityOf(path("cropped.png")), Density(100, 200));
  FileReadDescriptor const png(specifier(path("cropped.png")));
  // The PNG is already upright, so nothing may be swapped a second time.
  writeLike(&png, {3, 5}, path("again.pcx"), Library::Pcx);
  EXPECT_EQ(densityOf(path("again.pcx")), Density(100, 200));
}

// The bits choose the model in WrittenFile: 1 is bitonal, 8 is gray, and anything else is
// RgbModel(24), whose rows take four bytes a pixel, as LargeFile counts on.
struct FormatCase {
  char const* name;
  Library::AvailableFormats format;
  int bits;
};

class WrittenFile : public testing::TestWithParam<FormatCase> {
 protected:
  std::unique_ptr<DataModel> model() const {
    if (GetParam().bits == 1)
      return std::make_unique<BitonalModel>(BitonalModel::whiteBlack());
    if (GetParam().bits == 8) return std::make_unique<RgbGrayModel>();
    return std::make_unique<RgbModel>(24);
  }

  void write(Size size, Bytes pixels) {
    FileWriteDescriptor target(codec_);
    target.setFileSpecifier(specifier(path_));
    target.createImageFrame(*model(), size);
    ASSERT_GT(target.writeImageFrame(new MemoryRows(size, *model(), std::move(pixels))),
              0);
  }
  /// It can't be packed, and so fills the buffers of every reader several times.
  void writeNoise() {
    // At one bit a pixel, 900 rows of 80 bytes hold 72,000 bytes; at four bytes a pixel, 500 rows
    // hold 1,280,000.
    Size const size(640, GetParam().bits == 1 ? 900 : 500);
    write(size, randomBytes(MemoryRows(size, *model()).bytesPerRow() * size.height, 1));
  }

  // Compared by address with the codec that a search finds, so it has to be the library's own
  // object and not a copy.
  ImageFormatCodec const* const codec_ = Library::getFormatCodec(GetParam().format);
  TemporaryFolder const folder_;
  // Has no extension, so the name gives no hint of the format. It is built from folder_ and must
  // stay declared after it.
  std::filesystem::path const path_ = folder_ / "picture";
};

TEST_P(WrittenFile, IsOpenedByItsCodecUnderEveryExtension) {
  write({40, 20}, {});
  for (std::string const& extension : allExtensions()) {
    TemporaryFolder const folder;
    std::filesystem::copy(path_, folder / ("copy" + extension));
    // Starts as null, so a search that finds nothing fails the comparison below.
    ImageFormatCodec const* chosen = nullptr;
    FileReadDescriptor::findImageFileCodec(specifier(folder / ("copy" + extension)),
                                           chosen);
    EXPECT_EQ(chosen, codec_) << extension;
  }
}

/// The texts of the library, and the number in place of one that is missing.
struct TextsOrNumbers : PropertyStringProviderInterface {
  // Registered for as long as the object lives. The destructor registers null whatever was there
  // before, so two of these must not overlap.
  TextsOrNumbers() { Library::registerPropertyStringProvider(this); }
  ~TextsOrNumbers() override { Library::registerPropertyStringProvider(nullptr); }

  bool getString(StringBuffer const&, unsigned int number,
                 StringBuffer& text) const override {
    // Returns true even for a missing text and gives its number instead: a missing 123 becomes
    // "123", which expectWords recognises by its lack of anything but digits.
    char const* const found = TextTable::find(number, "en");
    text = StringBuffer::fromUtf8(found ? found : std::to_string(number));
    return true;
  }
};

void expectWords(FormatCodecPropertyInterface const& property) {
  for (StringBuffer const* text : {&property.getName(), &property.getDescription()}) {
    std::string const words = text->toUtf8();
    // An empty text passes, and so does "24 bits", as it has other characters than digits. Only
    // pure digits mean that a text is missing.
    EXPECT_TRUE(words.empty() || words.find_first_not_of("0123456789") != words.npos)
        << words;
  }
  auto const* set =
      dynamic_cast<FormatCodecInclusivePropertySetInterface const*>(&property);
  // A property that is no set leaves the pointer null and ends the loop at once. Sets may hold
  // sets, hence the recursion.
  for (int i = 0; set && i < set->getNumProperties(); ++i)
    expectWords(*set->getProperty(i));
}

TEST_P(WrittenFile, HasNoNumbersForTheTextsOfItsProperties) {
  // Has to exist before the first property is asked for its name, and until the last one has been
  // checked.
  TextsOrNumbers const texts;
  write({40, 20}, {});
  FileWriteDescriptor target(codec_);
  target.setFileSpecifier(specifier(folder_ / "other"));
  target.createImageFrame(*model(), {40, 20});
  for (auto* const made :
       {target.newPropertySetIterator(),
        FileReadDescriptor(specifier(path_)).newPropertySetIterator()}) {
    // Each iterator is handed over as a bare pointer and is deleted here after its round.
    std::unique_ptr<FormatCodecPropertySetIterator> const list(made);
    for (list->start(); !list->endOfList(); list->step())
      expectWords(*list->openProperty());
  }
}

// Takes one row from the provider, so the caller must know that one remains.
void appendRow(RowProviderInterface& rows, Bytes& pixels) {
  DataBuffer row(rows.bytesPerRow());
  rows.getNextRow(row);
  pixels.insert(pixels.end(), row.dataPtr(), row.dataPtr() + rows.bytesPerRow());
}

/// The second rows begin when the first are a third through.
void expectRightInTurns(FileReadDescriptor& source, Bytes const& plain) {
  Bytes pixels[2];
  Rows const first(source.read());
  // Of 900 rows the first provider reads 300 alone, then 600 in turns with the second, which reads
  // its last 300 alone. Each is thus left in the middle of the file by the other, and one ends
  // while the other goes on.
  for (int i = 0; i < first->size().height / 3; ++i) appendRow(*first, pixels[0]);
  Rows const second(source.read());
  while (second->rowsRemaining() > 0) {
    if (first->rowsRemaining() > 0) appendRow(*first, pixels[0]);
    appendRow(*second, pixels[1]);
  }
  // Not EXPECT_EQ, which would print the bytes of both pictures on failure.
  EXPECT_TRUE(pixels[0] == plain);
  EXPECT_TRUE(pixels[1] == plain);
}

TEST_P(WrittenFile, GivesTwoRowProvidersInTurns) {
  writeNoise();
  FileReadDescriptor source(specifier(path_));
  // The yardstick is what one provider reads undisturbed, not the noise that was written, because
  // a codec such as JPEG changes pixels.
  Bytes const plain = collectRows(Rows(source.read()));
  expectRightInTurns(source, plain);
  // Codecs that take no streams are done after the file. The others must give the same rows from
  // memory.
  if (!codec_->isFormatFeature(ImageFormatCodec::DataStreams)) return;
  MemoryStream stream(readFile(path_));
  stream.open(DataStreamInterface::Read);
  FileReadDescriptor streamed(&stream, codec_);
  expectRightInTurns(streamed, plain);
}

// Named because several suites below share them, each with its own choice.
constexpr FormatCase bmp{"Bmp", Library::Bmp, 32}, tiff{"Tiff", Library::Tiff, 32},
    cals{"Cals", Library::Cals, 1}, png{"Png", Library::Png, 32},
    jpeg{"Jpeg", Library::Jfif, 32}, dds{"Dds", Library::DDS, 32},
    jpeg2000{"Jpeg2000", Library::Jpeg2000, 32};

INSTANTIATE_TEST_SUITE_P(Formats, WrittenFile,
                         testing::Values(bmp, tiff, cals, png, jpeg, dds, jpeg2000,
                                         FormatCase{"Targa", Library::Targa, 32},
                                         FormatCase{"Pcx", Library::Pcx, 8}),
                         byName);

/// Goes back to its start, and nowhere else.
class Tape : public DataStreamInterface {
 public:
  // Opens the inner stream at once, so a descriptor can read without further steps. close does
  // nothing, which keeps the bytes within reach of a later reset.
  explicit Tape(Bytes bytes) : stream_(std::move(bytes)) { stream_.open(Read); }

  void read(int count, unsigned char* bytes, int& got) override {
    stream_.read(count, bytes, got);
  }
  bool write(int, unsigned char const*) override { return false; }
  bool open(StreamMode mode) override { return stream_.open(mode); }
  bool reset() override { return stream_.reset(); }
  void close() override {}

 private:
  MemoryStream stream_;
};

using FileOnTape = WrittenFile;

// The suite name is an alias of WrittenFile: same fixture, but its own list of codecs. The second
// read takes the tape back to its start and runs through it, so the first provider has lost its
// place. It must throw then, not return rows from elsewhere.
TEST_P(FileOnTape, FailsInTheRowsThatWereInterrupted) {
  writeNoise();
  FileReadDescriptor file(specifier(path_));
  Tape tape(readFile(path_));
  FileReadDescriptor source(&tape, codec_);
  Rows first(source.read());
  Bytes pixels;
  appendRow(*first, pixels);
  EXPECT_TRUE(collectRows(Rows(source.read())) == collectRows(Rows(file.read())));
  EXPECT_TRUE(thrownBy([&] { collectRows(std::move(first)); }));
}

INSTANTIATE_TEST_SUITE_P(Formats, FileOnTape, testing::Values(cals, png, jpeg), byName);

/// Too large to be read at once. Red rises to the right and green downwards, steeply
/// enough that rows from a place a few pixels off are seen to be wrong.
class LargeFile : public WrittenFile {
 protected:
  // Neither side is a multiple of 256, so tiles of that size don't fill the picture evenly: 1101
  // is 4 × 256 + 77.
  static constexpr int width = 1101, height = 1003;

  void SetUp() override {
    int const bytesPerRow = MemoryRows({width, height}, *model()).bytesPerRow();
    // The loops set only the first two bytes of each pixel; the other two stay 255.
    Bytes pixels(bytesPerRow * height, 255);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        pixels[y * bytesPerRow + 4 * x] = wave(x);
        pixels[y * bytesPerRow + 4 * x + 1] = wave(y);
      }
    write({width, height}, std::move(pixels));
    source_ = std::make_unique<FileReadDescriptor>(specifier(path_));
    // Keeps using source_, while plain_ is filled from a complete read and serves as the
    // reference. The file must be written before either.
    onDemand_ = std::make_unique<Image>(*source_, DataModel::Tile256);
    plain_ = std::make_unique<Image>(source_->read(), source_->dataOrientation(),
                                     DataModel::Tile256);
  }

  // Falls from 255 at 0 to 0 at 255, climbs back to 255 at 510 and repeats. Neighbours differ by
  // one, and the value always fits a byte.
  static std::uint8_t wave(int position) { return std::abs(position % 510 - 255); }

  // Declared before the images, so it outlives onDemand_, which was made from it.
  std::unique_ptr<FileReadDescriptor> source_;
  std::unique_ptr<Image> onDemand_, plain_;
};

// Different sizes count as the largest difference possible. The bytes are subtracted as int, so
// nothing wraps below zero.
double meanDifference(Bytes const& a, Bytes const& b) {
  if (a.size() != b.size()) return 255;
  double sum = 0;
  for (std::size_t i = 0; i < a.size(); ++i) sum += std::abs(a[i] - b[i]);
  return sum / a.size();
}

TEST_P(LargeFile, GivesRegionsToFourThreads) {
  // The regions begin at 0, 171, 342 and 513, and the last ends at the right edge: 513 + 588 =
  // 1101. They overlap, so the threads want the same parts of the file at once.
  std::vector<std::thread> threads;
  // Upright rows can come straight from the file; the others come from tiles.
  for (int const orientation : {0, 0, 3, 5})
    threads.emplace_back([&, orientation, left = 171 * static_cast<int>(threads.size())] {
      auto const region = [&](Image const& image) {
        return collectRows(Rows(Internal::getRep(&image)->read(
            {588, 300}, {left, height - 300}, orientation)));
      };
      // An exception that left the thread's function would end the whole program, so it is caught
      // here and reported as a failure.
      EXPECT_FALSE(thrownBy([&] { EXPECT_TRUE(region(*onDemand_) == region(*plain_)); }));
    });
  for (std::thread& thread : threads) thread.join();
}

TEST_P(LargeFile, ShowsTheSamePlaceWhenReducedAndTurned) {
  auto const viewOf = [](Image const& image, double angle, Point2d origin) {
    ImageView view(image, {64, 64});
    view.scaleBy(0.2);
    view.rotateBy(angle);
    view.moveTo(origin);
    return collectRows(
        Rows(view.getViewedImageData(Resample::Cubic, false, ImageView::Interpolated)));
  };
  // No turn, a quarter turn and a slanted one, each with an origin that keeps part of the picture
  // in the window. A mean difference below 2 leaves room for resampling but not for a shifted
  // place.
  std::pair<double, Point2d> const views[] = {
      {0, {-90, -70}}, {std::numbers::pi / 2, {150, -40}}, {0.4, {-20, -90}}};
  for (auto const& [angle, origin] : views)
    EXPECT_LT(
        meanDifference(viewOf(*onDemand_, angle, origin), viewOf(*plain_, angle, origin)),
        2)
        << angle;

  Rows const reduced(source_->scaledRead(0.2, Resample::Cubic));
  // 1101 × 0.2 = 220.2 and 1003 × 0.2 = 200.6, and both are cut off, not rounded.
  ASSERT_EQ(reduced->size(), Size(220, 200));
  Bytes pixels;
  for (int y = 0; y <= 130; ++y) appendRow(*reduced, pixels);
  // Green depends on the row alone. The middle of reduced row 130 lies at 130.5 × 1003 / 200 −
  // 0.5, about row 654, where the wave is 111. As it changes by one a row, the tolerance allows
  // four rows.
  EXPECT_NEAR(pixels[4 * (130 * 220 + 180) + 1], wave(654), 4);
}

INSTANTIATE_TEST_SUITE_P(Formats, LargeFile, testing::Values(bmp, tiff, dds, jpeg2000),
                         byName);

}  // namespace
