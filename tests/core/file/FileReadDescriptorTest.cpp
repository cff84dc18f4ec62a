/*
 * Reads frames that are set up in memory through a file descriptor and checks the model, the
 * pixels and the errors that come out. The tests fill the list of frames in the fixture's codec,
 * open a descriptor on it and read rows through a provider that the caller owns. As descriptors
 * share that one codec, changing its frames afterwards plays the part of a file that was saved
 * over. Its counts of open files and frames show whether copies, closed descriptors and refused
 * files give back what they opened.
 */
#include "core/file/FileReadDescriptor.h"

#include <memory>
#include <numeric>
#include <vector>

#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/FormatCodecException.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbPaletteModel.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/property/FormatCodecChannelOrderProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "tests/support/MemoryCodec.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

namespace {

using namespace Orvi;
using namespace testsupport;
using Attributes = DataModelAttributes;
using Bytes = std::vector<std::uint8_t>;

StoredFrame::Property transparency(FormatCodecTransparency::Model model) {
  return std::make_shared<FormatCodecTransparency>(model);
}

StoredFrame::Property blueFirst() {
  return std::make_shared<FormatCodecChannelOrderProperty>(
      FormatCodecChannelOrderProperty::BlueFirst);
}

/// Grey pixels that count up from 0.
StoredFrame grayFrame(int rows, int columns) {
  StoredFrame frame{.rows = rows, .columns = columns};
  frame.pixels.resize(rows * columns);
  // The value of a pixel tells where it lay: with 5 columns, 6 is row 1, column 1. Expected bytes
  // in the tests are worked out that way.
  std::iota(frame.pixels.begin(), frame.pixels.end(), 0);
  return frame;
}

class FileReadDescriptorTest : public SessionTest {
 protected:
  FileReadDescriptor open(std::vector<StoredFrame> frames) {
    codec_.frames = std::move(frames);
    // The descriptor is built directly in the caller's variable. A copy here would open a second
    // file and upset the counts of open files.
    return FileReadDescriptor(file_, &codec_);
  }

  MemoryCodec codec_;
  FileSpecifier const file_ = specifier("/pictures/a.mem");
};

/// Rows without their padding.
Bytes pixelsOf(RowProviderInterface* provider) {
  // Ownership is taken first, so the provider is deleted even when collecting the rows throws, as
  // it does for damaged frames.
  std::unique_ptr<RowProviderInterface> rows(provider);
  // The width is used as a number of bytes, so this helper suits frames of 8 bits a pixel and no
  // others.
  std::size_t const width = rows->size().width;
  std::size_t const stride = rows->bytesPerRow();
  Bytes const padded = collectRows(std::move(rows));
  Bytes pixels;
  // With a width of 3 and a stride of 8, bytes 0 to 2 and 8 to 10 are kept.
  for (std::size_t at = 0; at < padded.size(); at += stride)
    pixels.insert(pixels.end(), padded.begin() + at, padded.begin() + at + width);
  return pixels;
}

struct ModelCase {
  char const* name;
  StoredFrame frame;
  // What the model must report, which is more than the frame's own number where a property adds an
  // alpha.
  int bitsUsed;
  Attributes::PixelType pixelType;
};

class FrameModel : public FileReadDescriptorTest,
                   public testing::WithParamInterface<ModelCase> {};

TEST_P(FrameModel, FollowsTheFrame) {
  StoredFrame frame = GetParam().frame;
  // The cases name no size, and a frame without rows is refused before its model could be looked
  // at.
  frame.rows = frame.columns = 1;
  FileReadDescriptor const file = open({frame});
  EXPECT_EQ(file.dataModel()->dataModelType(), frame.model);
  EXPECT_EQ(file.dataModel()->bitsPerPixel(), frame.bitsPerPixel);
  EXPECT_EQ(file.dataModel()->bitsUsedPerPixel(), GetParam().bitsUsed);
  EXPECT_EQ(file.dataModel()->pixelType(), GetParam().pixelType);
}

StoredFrame frameOf(Attributes::DataModelType model, Attributes::BitsPerPixel bits,
                    int bitsUsed, std::vector<StoredFrame::Property> properties = {}) {
  return {.model = model,
          .bitsPerPixel = bits,
          .bitsUsed = bitsUsed,
          .properties = std::move(properties)};
}

StoredFrame packedFrame(Attributes::BitFields fields, int bitsUsed) {
  return {.model = Attributes::TypeRgb5b,
          .bitsPerPixel = Attributes::Bits16,
          .bitsUsed = bitsUsed,
          .dataType = Attributes::DataPacked,
          .bitFields = fields,
          .properties = {blueFirst()}};
}

auto const alphaChannel = transparency(FormatCodecTransparency::AlphaChannel);

// The names become part of the test names, so they must be unique and hold nothing but letters,
// digits and underscores. An alpha channel that is announced by a property counts as used bits: 24
// become 32 and 48 become 64, while key colours leave 24 as they are. A property for blue first
// turns the pixel type from Rgb to Bgr, also for packed pixels.
INSTANTIATE_TEST_SUITE_P(
    Frames, FrameModel,
    testing::Values(
        ModelCase{"Rgb", frameOf(Attributes::TypeRgb, Attributes::Bits32, 24), 24,
                  Attributes::PixelRgb},
        ModelCase{"RgbWithAlphaBits",
                  frameOf(Attributes::TypeRgb, Attributes::Bits32, 32), 32,
                  Attributes::PixelRgb},
        ModelCase{"RgbSaidToHaveAlpha",
                  frameOf(Attributes::TypeRgb, Attributes::Bits32, 24, {alphaChannel}),
                  32, Attributes::PixelRgb},
        ModelCase{"RgbWithKeyColors",
                  frameOf(Attributes::TypeRgb, Attributes::Bits32, 24,
                          {transparency(FormatCodecTransparency::KeyColors)}),
                  24, Attributes::PixelRgb},
        ModelCase{"BlueFirst",
                  frameOf(Attributes::TypeRgb, Attributes::Bits32, 24, {blueFirst()}), 24,
                  Attributes::PixelBgr},
        ModelCase{"Rgb10", frameOf(Attributes::TypeRgb10, Attributes::Bits32, 30), 30,
                  Attributes::PixelRgb10},
        ModelCase{"Rgb16i", frameOf(Attributes::TypeRgb16i, Attributes::Bits64, 64), 64,
                  Attributes::PixelRgb16i},
        ModelCase{"Rgb16f",
                  frameOf(Attributes::TypeRgb16f, Attributes::Bits64, 48, {alphaChannel}),
                  64, Attributes::PixelRgb16f},
        ModelCase{"Rgb32f", frameOf(Attributes::TypeRgb32f, Attributes::Bits128, 96), 96,
                  Attributes::PixelRgb32f},
        ModelCase{"Gray16i", frameOf(Attributes::TypeRgbGray16i, Attributes::Bits16, 12),
                  12, Attributes::PixelGray16i},
        ModelCase{"Packed555WithAlpha", packedFrame(Attributes::Fields555, 16), 16,
                  Attributes::PixelBgr5b},
        ModelCase{"Packed565", packedFrame(Attributes::Fields565, 16), 16,
                  Attributes::PixelBgr5b},
        ModelCase{"PlainData", frameOf(Attributes::TypeData, Attributes::Bits32, 32), 32,
                  Attributes::PixelData32}),
    [](auto const& info) { return info.param.name; });

TEST_F(FileReadDescriptorTest, PaletteCarriesItsAlphas) {
  auto const alphas =
      std::make_shared<FormatCodecTransparency>(FormatCodecTransparency::PaletteAlphas);
  // One alpha for each index that 8 bits can hold, opaque unless changed below.
  Bytes table(256, 255);
  table[1] = 7;
  // The palette has two colours, yet index 3 is clear. The model must therefore grow to 4 entries,
  // the last of them black with alpha 0.
  table[3] = 0;
  alphas->setPaletteAlphas(table.data());
  StoredFrame const frame{.rows = 1,
                          .columns = 1,
                          .model = Attributes::TypeRgbPalette,
                          .palette = {1, 2, 3, 4, 5, 6},
                          .properties = {alphas}};
  FileReadDescriptor const file = open({frame});
  // A cast to a reference throws if the model is of another type, so the test fails here instead
  // of reading through a null pointer.
  auto const& model = dynamic_cast<RgbPaletteModel const&>(*file.dataModel());
  // In a GIF, what is transparent can lie beyond the colours.
  ASSERT_EQ(model.numEntries(), 4);
  RgbColor colors[4];
  model.getEntries(0, 4, colors);
  EXPECT_EQ(colors[0], RgbColor(1, 2, 3, 255));
  EXPECT_EQ(colors[1], RgbColor(4, 5, 6, 7));
  EXPECT_EQ(colors[3], RgbColor(0, 0, 0, 0));

  // Black on clear ground, as stamps and signatures are.
  StoredFrame stamp = frame;
  // Palette and alphas are taken over from the frame above, so bit 1 gets the second colour, 4, 5,
  // 6, with its alpha of 7.
  stamp.model = Attributes::TypeBitonal;
  stamp.bitsPerPixel = Attributes::Bits1;
  stamp.bitsUsed = 1;
  FileReadDescriptor const bits = open({stamp});
  EXPECT_EQ(dynamic_cast<BitonalModel const&>(*bits.dataModel()).colorOfBit(1),
            RgbColor(4, 5, 6, 7));
}

TEST_F(FileReadDescriptorTest, BitsAreBlackUnlessTheFrameSaysOtherwise) {
  StoredFrame const scan{.rows = 1,
                         .columns = 1,
                         .model = Attributes::TypeBitonal,
                         .bitsPerPixel = Attributes::Bits1,
                         .bitsUsed = 1};
  StoredFrame negative = scan;
  // Here bit 0 is black and bit 1 white, so the darker bit changes to 0. Without a palette it is
  // 1.
  negative.palette = {0, 0, 0, 255, 255, 255};
  FileReadDescriptor file = open({scan, negative});
  EXPECT_EQ(dynamic_cast<BitonalModel const&>(*file.dataModel()).darkerBit(), 1);
  ASSERT_TRUE(file.setFrame(1));
  EXPECT_EQ(dynamic_cast<BitonalModel const&>(*file.dataModel()).darkerBit(), 0);
}

TEST_F(FileReadDescriptorTest, RefusesWhatHasNoModelOrNoPossibleSize) {
  StoredFrame largePalette = grayFrame(1, 1);
  largePalette.model = Attributes::TypeRgbPalette;
  // 900 bytes are 300 colours, more than the 256 that an index of 8 bits can reach.
  largePalette.palette.resize(900);
  StoredFrame unpacked = packedFrame(Attributes::Fields555, 16);
  // With a possible size, the data type that does not fit packed fields is what remains to be
  // refused.
  unpacked.rows = unpacked.columns = 1;
  unpacked.dataType = Attributes::DataUnsigned;
  StoredFrame wide = frameOf(Attributes::TypeRgb32f, Attributes::Bits128, 96);
  wide.rows = 1;
  // The width is 2^28 + 1. Times 16 bytes that is 2^32 + 16, of which 32 bits would keep 16.
  wide.columns = 268435457;  // 16 bytes a row, if they were counted in an int
  struct {
    StoredFrame frame;
    int exception;
  } const cases[] = {{largePalette, 3}, {unpacked, 3}, {wide, 1}, {grayFrame(0, 5), 1}};
  for (auto const& refused : cases) {
    EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { open({refused.frame}); }),
              refused.exception);
    // The constructor has thrown, so no destructor of the descriptor will run; the file must have
    // been closed on the way out.
    EXPECT_EQ(codec_.openFiles, 0);
  }
  EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { open({}); }), 1);
}

TEST_F(FileReadDescriptorTest, FailedSelectionKeepsTheFrame) {
  StoredFrame broken = grayFrame(1, 1);
  broken.model = Attributes::TypeRgbPalette;
  broken.palette.resize(900);
  FileReadDescriptor file = open({grayFrame(2, 3), broken});
  // An index outside the list is answered with false, whereas a frame that exists but cannot be
  // described throws.
  EXPECT_FALSE(file.setFrame(-1));
  EXPECT_FALSE(file.setFrame(2));
  EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { file.setFrame(1); }), 3);
  EXPECT_TRUE(file.setFrame(0));
  EXPECT_EQ(file.selectedFrame(), 0);
  // The pixels are those of the frame of 2 rows and 3 columns, so the failed selection has left
  // nothing of the broken one behind.
  EXPECT_EQ(pixelsOf(file.read()), (Bytes{0, 1, 2, 3, 4, 5}));
}

TEST_F(FileReadDescriptorTest, ReadsRegionsScaledRegionsAndTiles) {
  StoredFrame regions = grayFrame(4, 5);
  regions.readsRegions = true;
  StoredFrame scaled = grayFrame(4, 4);
  scaled.subSamples = true;
  StoredFrame tiled = grayFrame(4, 5);
  tiled.tileEdge = 128;
  codec_.frames = {regions, scaled, tiled};
  FileReadDescriptorImp file;
  file.construct(file_, &codec_, nullptr);

  // Size is width before height: 2 columns and 3 rows from row 1, column 1. In a frame of 5
  // columns that begins at 1 * 5 + 1 = 6 and goes on at 11 and 16.
  EXPECT_EQ(pixelsOf(file.read(Size(2, 3), Offset(1, 1))), (Bytes{6, 7, 11, 12, 16, 17}));
  EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] {
              FileReadDescriptorImp plain;
              // The codec is shared with the descriptor above, so its frames are put back before
              // that one selects another.
              codec_.frames = {grayFrame(4, 5)};
              plain.construct(file_, &codec_, nullptr);
              plain.read(Size(2, 3), Offset(1, 1));
            }),
            5);
  codec_.frames = {regions, scaled, tiled};

  ASSERT_TRUE(file.setFrame(1));
  EXPECT_EQ(file.loadMethod(), FileReadDescriptor::SubSampledRows);
  // Half the size takes every second pixel of every second row: 0 and 2 from row 0, 8 and 10 from
  // row 2.
  EXPECT_EQ(pixelsOf(file.read(Size(4, 4), Offset(0, 0), Size(2, 2))),
            (Bytes{0, 2, 8, 10}));

  ASSERT_TRUE(file.setFrame(2));
  EXPECT_EQ(file.loadMethod(), FileReadDescriptor::DirectTiles);
  EXPECT_TRUE(file.isSupportedAccessMethod(FileReadDescriptor::DirectTiles));
  EXPECT_FALSE(file.isSupportedAccessMethod(FileReadDescriptor::SubSampledRows));
  // It starts with a size that is not expected, so that the call has to write the answer. Asked
  // for 1024, it must give the 128 of the frame.
  DataModel::TileSize available = DataModel::Tile64;
  EXPECT_TRUE(file.getTileSize(DataModel::Tile1024, available));
  EXPECT_EQ(available, DataModel::Tile128);
  EXPECT_FALSE(file.getTileSize(DataModel::TileAutomatic, available));
}

TEST_F(FileReadDescriptorTest, DamageIsReportedWhereItLies) {
  StoredFrame frame = grayFrame(3, 2);
  frame.damagedRow = 1;
  FileReadDescriptor file = open({frame});
  EXPECT_EQ(typeThrownBy<FormatCodecException>([&] { pixelsOf(file.read()); }), 8);

  std::unique_ptr<RowProviderInterface> const rows(file.read());
  DataBuffer row(rows->bytesPerRow());
  // The frame is 2 pixels wide, so byte 7 lies in the padding. The stain stands for whatever a
  // reused buffer held before.
  row.dataPtr()[7] = 255;
  rows->getNextRow(row);
  EXPECT_EQ(row.dataPtr()[1], 1);
  EXPECT_EQ(row.dataPtr()[7], 0) << "old memory shows behind the pixels";
  EXPECT_EQ(typeThrownBy<FormatCodecException>([&] { rows->getNextRow(row); }), 8);
  // Row 0 left a 1 here. The row that fails must be cleared, or its damage would look like a
  // repetition of the row above.
  EXPECT_EQ(row.dataPtr()[1], 0) << "the row before shows through";
}

TEST_F(FileReadDescriptorTest, RowsThatDoNotBeginAreAFailure) {
  StoredFrame frame = grayFrame(3, 2);
  frame.beginsReading = false;
  FileReadDescriptor file = open({frame});
  // The failure comes from the call that asks for the rows, before any row is fetched, and as an
  // exception of the descriptor.
  EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { file.read(); }), 5);
}

TEST_F(FileReadDescriptorTest, CopiesHaveFilesOfTheirOwn) {
  FileReadDescriptor file = open({grayFrame(1, 1), grayFrame(1, 2)});
  // Frame 1 has two pixels and frame 0 has one, so the bytes below show whether the selection
  // survived copying and reopening.
  file.setFrame(1);
  {
    FileReadDescriptor const copy(file);
    EXPECT_EQ(codec_.openFiles, 2);
    // Closing works on a const descriptor and must not touch the file of the original.
    copy.close();
    EXPECT_EQ(pixelsOf(file.read()), (Bytes{0, 1}));
  }
  file.close();
  EXPECT_EQ(codec_.openFiles, 0);
  FileReadDescriptor ofClosed(file);
  EXPECT_EQ(codec_.openFiles, 0);
  // The copy of a closed descriptor opens nothing, yet it knows the model, so the description must
  // have been copied too.
  EXPECT_EQ(ofClosed.dataModel()->dataModelType(), Attributes::TypeRgbGray);
  EXPECT_EQ(pixelsOf(ofClosed.read()), (Bytes{0, 1}));
  EXPECT_EQ(pixelsOf(file.read()), (Bytes{0, 1})) << "the same frame after close";
}

TEST_F(FileReadDescriptorTest, RowsKeepWhatTheyAreReadFrom) {
  using Descriptor = std::unique_ptr<FileReadDescriptor>;
  struct {
    char const* name;
    // The owner is passed by reference so that the last case can destroy the descriptor itself.
    void (*leave)(Descriptor& file);
    // After another frame was selected two are open: the one the rows still read and the one now
    // selected. In the other cases the rows alone hold theirs.
    int frames;
  } const cases[] = {{"another frame", [](Descriptor& file) { file->setFrame(1); }, 2},
                     {"closed", [](Descriptor& file) { file->close(); }, 1},
                     {"gone", [](Descriptor& file) { file.reset(); }, 1}};
  codec_.frames = {grayFrame(2, 2), grayFrame(1, 3)};
  for (auto const& [name, leave, frames] : cases) {
    SCOPED_TRACE(name);
    auto file = std::make_unique<FileReadDescriptor>(file_, &codec_);
    std::unique_ptr<RowProviderInterface> rows(file->read());
    leave(file);
    EXPECT_EQ(codec_.openFiles, 1);
    EXPECT_EQ(codec_.openFrames, frames);
    // The rows are handed over and deleted in the helper. Whatever is still open after that
    // belongs to the descriptor, which goes next; for the last case that reset does nothing.
    EXPECT_EQ(pixelsOf(rows.release()), (Bytes{0, 1, 2, 3}));
    file.reset();
    EXPECT_EQ(codec_.openFiles, 0);
    EXPECT_EQ(codec_.openFrames, 0);
  }
}

TEST_F(FileReadDescriptorTest, StreamsAreNeitherCopiedNorReopened) {
  codec_.frames = {grayFrame(1, 2)};
  MemoryStream stream;
  FileReadDescriptor file(&stream, &codec_);
  EXPECT_EQ(file.loadMethod(), FileReadDescriptor::Stream);
  // A stream cannot be opened a second time by name as a file can, so the copy is refused.
  EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { FileReadDescriptor copy(file); }),
            3);
  file.close();
  // After closing there is nothing to reopen. The answers are null and 0 frames, not an exception,
  // so callers have to check the pointer.
  EXPECT_EQ(file.read(), nullptr);
  EXPECT_EQ(file.numFrames(), 0);
}

TEST_F(FileReadDescriptorTest, TheSessionChoosesTheCodecAndReadsReferences) {
  codec_.frames = {grayFrame(1, 1), grayFrame(1, 2)};
  // From here on a descriptor finds the codec without being given one.
  session_.registerFormatCodec(codec_);
  writeFile(folder_ / "a.mem", "x");
  FileSpecifier const path = specifier(folder_ / "a.mem");
  FileSpecifier reference;
  // The reference carries the frame index 1, and a descriptor made from it must start there.
  session_.addFileReference(path, 1, reference);
  FileReadDescriptor const second(reference);
  EXPECT_EQ(second.selectedFrame(), 1);
  // Without a codec the session's are searched. 0 is the answer for the file written above, 2 for
  // one that was not written, even with a codec at hand.
  EXPECT_EQ(FileReadDescriptor::isDecodableFile(reference, nullptr), 0);
  EXPECT_EQ(FileReadDescriptor::isDecodableFile(specifier(folder_ / "b.mem"), &codec_),
            2);

  EXPECT_EQ(
      typeThrownBy<FileDescriptorException>([] { FileReadDescriptor{FileSpecifier()}; }),
      4);
  EXPECT_EQ(typeThrownBy<FileDescriptorException>(
                [] { FileReadDescriptor(specifier("/nowhere/a.bin")); }),
            4);
}

TEST_F(FileReadDescriptorTest, ScaledRowsStandUpright) {
  StoredFrame turned = grayFrame(2, 4);
  turned.orientation = OrientationUpsideDown;
  StoredFrame subSampled = grayFrame(8, 8);
  subSampled.subSamples = true;
  FileReadDescriptor file = open({grayFrame(10, 500), turned, subSampled});
  // 500 by 10 pixels times 0.001 would be 0.5 by 0.01. Both edges are held at 1, so there is still
  // a picture.
  std::unique_ptr<RowProviderInterface> const tiny(
      file.scaledRead(0.001, Resample::NearestNeighbor));
  EXPECT_EQ(tiny->size(), Size(1, 1));
  file.setFrame(1);
  // At a scale of 1 just the orientation acts: the lower row, 4 to 7, comes first.
  EXPECT_EQ(pixelsOf(file.scaledRead(1, Resample::NearestNeighbor)),
            (Bytes{4, 5, 6, 7, 0, 1, 2, 3}));
  file.setFrame(2);
  EXPECT_EQ(pixelsOf(file.scaledRead(0.5, Resample::Triangle)).size(), 16u);
  std::unique_ptr<RowProviderInterface> const quarter(
      file.scaledRead(0.25, Resample::Triangle));
  // A quarter of 8 is 2, whatever scale the codec itself reads at.
  EXPECT_EQ(quarter->size(), Size(2, 2));
}

TEST_F(FileReadDescriptorTest, OrientedSizeIsTheDisplayedOne) {
  StoredFrame turned = grayFrame(50, 100);
  turned.orientation = OrientationTurnedLeft;
  FileReadDescriptor const file = open({turned});
  Size size;
  file.getOrientedSize(size);
  // The frame is 100 wide and 50 high as stored; a quarter turn swaps the edges.
  EXPECT_EQ(size, Size(50, 100));
  file.getDataSize(size);
  EXPECT_EQ(size, Size(100, 50));
}

TEST_F(FileReadDescriptorTest, RefusesAFileThatWasSavedOver) {
  StoredFrame tiled = grayFrame(64, 64);
  tiled.tileEdge = 64;
  FileReadDescriptor file = open({tiled});
  auto const refuses = [](auto call) {
    // True for this one type of exception, so that a refusal for another reason does not pass.
    return typeThrownBy<FileDescriptorException>(call) ==
           FileDescriptorException::FrameNotOpened;
  };
  codec_.frames[0].tileEdge = 128;
  // With the same pixels it is only read in another way.
  EXPECT_EQ(thrownBy([&] { FileReadDescriptor const copy(file); }), nullptr);
  // A copy opens the file anew and compares what it finds with what the original knows; a width of
  // 200 in place of 64 is another picture.
  codec_.frames[0].columns = 200;
  EXPECT_TRUE(refuses([&] { FileReadDescriptor const copy(file); }));
  file.close();
  // Copying a closed descriptor opens nothing and so cannot notice the change. It is refused at
  // the first read.
  FileReadDescriptor closedCopy(file);
  // The delete frees the rows if the call should return some after all, so a failing test does not
  // leak.
  EXPECT_TRUE(refuses([&] { delete file.read(); }));
  EXPECT_TRUE(refuses([&] { delete closedCopy.read(); }));
  EXPECT_EQ(codec_.openFiles, 0);
}

TEST_F(FileReadDescriptorTest, RefusesAFileWhosePixelsMeanOtherColorsByNow) {
  StoredFrame indexed = grayFrame(4, 4);
  indexed.model = DataModelAttributes::TypeRgbPalette;
  indexed.palette = {1, 2, 3};
  FileReadDescriptor file = open({indexed});
  file.close();
  // The green of the one colour goes from 2 to 200. Size and model stay the same, so the colours
  // must be compared as well.
  codec_.frames[0].palette[1] = 200;
  EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { delete file.read(); }),
            FileDescriptorException::FrameNotOpened);
}

}  // namespace
