/*
 * Writes rows from memory through a file descriptor and checks what reaches a codec that records
 * it: the frame's description, pixels, palette and properties. The order is that of a client: give
 * a target, create the frame, set properties, then hand over the rows, which the descriptor
 * deletes. Rows may have another model than the frame and are converted where that is possible.
 * Several tests follow transparency, which is passed on as a property, or laid on white where
 * frame or codec cannot keep it. The rest deal with progress, cancelling, failures and reuse after
 * closing.
 */
#include "core/file/FileWriteDescriptor.h"

#include <memory>
#include <utility>
#include <vector>

#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecColorProperty.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "core/session/ProgressCallbackInterface.h"
#include "formats/PNG/PngProperties.h"
#include "tests/support/MemoryCodec.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

namespace {

using namespace Orvi;
using namespace testsupport;
using Attributes = DataModelAttributes;
using Bytes = std::vector<std::uint8_t>;

// Keeps the number of rows done from each report and answers false as soon as that number reaches
// stopAt, which is how a client cancels.
class Listener : public ProgressCallbackInterface {
 public:
  bool onProcessRow(int rowsDone, int) override {
    reports.push_back(rowsDone);
    return rowsDone < stopAt;
  }

  std::vector<int> reports;
  // More rows than any test writes, so by default nothing is cancelled.
  int stopAt = 1 << 30;
};

class FileWriteDescriptorTest : public SessionTest {
 protected:
  // The progress test also runs with this switched off and expects the same reports.
  FileWriteDescriptorTest() { codec_.movesOnAfterLastRow = true; }

  int write(DataModel const& model, Size size, Bytes rows = {}) {
    FileWriteDescriptor file(&codec_);
    file.setFileSpecifier(FileSpecifier::forPath("/out/a.mem"));
    file.createImageFrame(model, size);
    // The descriptor owns the rows from here on, and the check below finds them deleted on return.
    // A result above 0 means success.
    int const result = file.writeImageFrame(new MemoryRows(size, model, std::move(rows)));
    EXPECT_EQ(MemoryRows::alive(), 0);
    return result;
  }

  MemoryCodec codec_;
};

TEST_F(FileWriteDescriptorTest, DescribesTheFrame) {
  EXPECT_GT(write(RgbGrayModel16i(Attributes::DataSignedGray, 16), Size(3, 1),
                  {1, 2, 3, 4, 5, 6}),
            0);
  WrittenFrame const& frame = codec_.written.at(0);
  // The size was given as width 3, height 1, which must arrive as 1 row of 3 columns.
  EXPECT_EQ(std::pair(frame.rows, frame.columns), std::pair(1, 3));
  EXPECT_EQ(frame.model, Attributes::TypeRgbGray16i);
  EXPECT_EQ(frame.dataType, Attributes::DataSignedGray);
  EXPECT_EQ(frame.bitsPerPixel, 16);
  EXPECT_EQ(frame.bitsUsed, 16);
  EXPECT_EQ(frame.pixels, (Bytes{1, 2, 3, 4, 5, 6}));
}

TEST_F(FileWriteDescriptorTest, PaletteIsRedGreenBlueOfEightBits) {
  RgbColor const colors[] = {RgbColor(1, 2, 3, 4), RgbColor(5, 6, 7, 8)};
  write(RgbPaletteModel(4, 2, colors), Size(1, 1));
  // The alphas 4 and 8 are not part of the palette; two colours give 6 bytes.
  EXPECT_EQ(codec_.written.at(0).palette, (Bytes{1, 2, 3, 5, 6, 7}));
  EXPECT_EQ(codec_.written.at(0).bitsUsed, 8);
}

TEST_F(FileWriteDescriptorTest, RedIsHandedOverFirst) {
  write(RgbModel(RgbModelAttributes::Rgba, Attributes::OrderBgr), Size(1, 1),
        {3, 2, 1, 4});
  write(RgbModel(RgbModelAttributes::Rgba, Attributes::OrderRgb), Size(1, 1),
        {1, 2, 3, 4});
  // Samples of 16 bits change places as pairs of bytes: the pair 3, 0 moves from first to third,
  // and the order within it stays.
  write(RgbModel16i(RgbModelAttributes::Rgba, Attributes::OrderBgr), Size(1, 1),
        {3, 0, 2, 0, 1, 0, 4, 0});
  EXPECT_EQ(codec_.written.at(0).pixels, (Bytes{1, 2, 3, 4}));
  EXPECT_EQ(codec_.written.at(1).pixels, (Bytes{1, 2, 3, 4}));
  EXPECT_EQ(codec_.written.at(2).pixels, (Bytes{1, 0, 2, 0, 3, 0, 4, 0}));
}

TEST_F(FileWriteDescriptorTest, BitsAreHandedOverWithOneAsBlack) {
  write(BitonalModel::blackWhite(), Size(3, 1), {0b10000000});
  write(BitonalModel::whiteBlack(), Size(3, 1), {0b10000000});
  write(BitonalModel(), Size(3, 1), {0b10000000});
  // Inverting 100 gives 011. The five bits behind the width of 3 stay 0 and are not inverted with
  // the rest.
  EXPECT_EQ(codec_.written.at(0).pixels, Bytes{0b01100000});
  EXPECT_EQ(codec_.written.at(1).pixels, Bytes{0b10000000});
  // The model made without arguments counts 1 as black too, so its bits pass unchanged.
  EXPECT_EQ(codec_.written.at(2).pixels, Bytes{0b10000000});
}

TEST_F(FileWriteDescriptorTest, CopiesEveryPropertyThatIsTakenAndOnePlace) {
  auto const color = std::make_shared<FormatCodecColorProperty>(
      FormatCodecColorProperty::BackgroundColor);
  auto const alpha =
      std::make_shared<FormatCodecTransparency>(FormatCodecTransparency::AlphaChannel);
  auto const place = std::make_shared<FormatCodecCorrelation>();
  // The same place is listed twice, and one of the two must be left out.
  codec_.frames = {{.rows = 1, .columns = 1, .properties = {color, alpha, place, place}}};
  codec_.refusedProperties = {FormatCodecPropertyInterface::TransparencyProperty};
  FileReadDescriptor const source(FileSpecifier::forPath("/in/a.mem"), &codec_);

  FileWriteDescriptor file(&codec_);
  EXPECT_FALSE(file.setProperties(&source)) << "there is no frame yet";
  file.createImageFrame(RgbGrayModel(), Size(1, 1));
  // The codec refuses the transparency, so the answer is false, but the others are set
  // nonetheless. False means that something was lost, not that nothing was taken.
  EXPECT_FALSE(file.setProperties(&source));
  file.writeImageFrame(new MemoryRows(Size(1, 1), RgbGrayModel()));
  EXPECT_EQ(codec_.written.at(0).properties,
            (std::vector<int>{FormatCodecPropertyInterface::ColorProperty,
                              FormatCodecPropertyInterface::CorrelationProperty}));
}

TEST_F(FileWriteDescriptorTest, TakesRowsOfAnyModelForTheFrame) {
  auto const written = [&](DataModel const& frame, DataModel const& model, Bytes row) {
    FileWriteDescriptor file(&codec_);
    file.createImageFrame(frame, Size(2, 1));
    file.writeImageFrame(new MemoryRows(Size(2, 1), model, std::move(row)));
    // Returned by value, as the codec's list grows with the next frame written.
    return codec_.written.back();
  };
  BitonalModel const scan = BitonalModel::whiteBlack();
  // Grey 0 becomes a 1 for black and 255 a 0; the next line goes the opposite way.
  EXPECT_EQ(written(scan, RgbGrayModel(), {0, 255}).pixels, Bytes{0b10000000});
  EXPECT_EQ(written(RgbGrayModel(), scan, {0b10000000}).pixels, (Bytes{0, 255}));
  // Without an alpha, what stands in its place means nothing.
  EXPECT_EQ(written(RgbModel(32), RgbModel(24), {1, 2, 3, 0, 4, 5, 6, 7}).pixels,
            (Bytes{1, 2, 3, 255, 4, 5, 6, 255}));
  DataModel const heights(Attributes::DataSigned, Attributes::Bits16, 16);
  // Signed data of 16 bits fits a grey frame of 16 bits, and its bytes are handed over as they
  // are.
  EXPECT_EQ(written(RgbGrayModel16i(), heights, {1, 2, 3, 4}).pixels,
            (Bytes{1, 2, 3, 4}));
  DataModel const deepHeights(Attributes::DataSigned, Attributes::Bits32, 32);
  RgbGrayModel const gray;
  RgbGrayModel32f const floats;
  RgbModel const rgb;
  // The first pair differs in depth. The other two have 32 bits on both sides, so equal depth
  // alone must not be enough to let signed integers pass as floats or colours.
  std::pair<DataModel const*, DataModel const*> const different[] = {
      {&gray, &heights}, {&floats, &deepHeights}, {&rgb, &deepHeights}};
  for (auto const& [frame, rows] : different)
    EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] { written(*frame, *rows, {}); }),
              FileDescriptorException::NoDataModel);

  RgbColor const colors[] = {RgbColor(1, 2, 3), RgbColor(5, 6, 7)};
  RgbColor const others[] = {RgbColor(8, 8, 8), RgbColor(9, 9, 9)};
  RgbPaletteModel const palette(2, colors), own(2, others), blank(2);
  // The indices belong to the palette of the rows, so that one is written and replaces the
  // frame's.
  EXPECT_EQ(written(palette, own, {0, 1}).palette, (Bytes{8, 8, 8, 9, 9, 9}));
  // A palette without colours has nothing to offer, so the frame's own stays.
  EXPECT_EQ(written(palette, blank, {0, 1}).palette, (Bytes{1, 2, 3, 5, 6, 7}));
  // PCX takes palettes of one length only.
  EXPECT_EQ(written(RgbPaletteModel(3), own, {0, 1}).palette,
            (Bytes{8, 8, 8, 9, 9, 9, 0, 0, 0}));
}

// Where black was transparent, bits made of greys would lose all that is dark; a scan
// made grey would have one significant bit, and a relief holes where heights were
// unknown.
TEST_F(FileWriteDescriptorTest, LeavesOutWhatAFileSaysOfOtherPixels) {
  using Property = FormatCodecPropertyInterface;
  codec_.frames = {{.rows = 1,
                    .columns = 1,
                    .properties = {std::make_shared<FormatCodecTransparency>(
                                       FormatCodecTransparency::GrayAlphas),
                                   std::make_shared<FormatCodecVoidDataProperty>(),
                                   std::make_shared<PngGraySignificantBits>(5)}}};
  FileReadDescriptor const source(FileSpecifier::forPath("/in/a.mem"), &codec_);
  auto const taken = [&](DataModel const& model) {
    FileWriteDescriptor file(&codec_);
    file.createImageFrame(model, Size(1, 1));
    bool const areAllTaken = file.setProperties(&source);
    file.writeImageFrame(new MemoryRows(Size(1, 1), model));
    // The answer is true just when all three properties arrived.
    EXPECT_EQ(areAllTaken, codec_.written.back().properties.size() == 3);
    return codec_.written.back().properties;
  };
  EXPECT_EQ(taken(RgbGrayModel()).size(), 3u);
  EXPECT_EQ(taken(BitonalModel::whiteBlack()), std::vector<int>());
  EXPECT_EQ(taken(RgbModel()), std::vector<int>());
  // Unknown heights still make sense in grey of 16 bits. The alphas and the significant bits were
  // said of pixels of another depth.
  EXPECT_EQ(taken(RgbGrayModel16i()), std::vector<int>{Property::VoidDataProperty});
}

TEST_F(FileWriteDescriptorTest, AsksForTheAlphaOfTransparentPictures) {
  using Transparency = FormatCodecTransparency;
  // Transparent by its 32 used bits alone, without a property that says so.
  StoredFrame const rgba{.rows = 1,
                         .columns = 1,
                         .model = Attributes::TypeRgb,
                         .bitsPerPixel = Attributes::Bits32,
                         .bitsUsed = 32};
  auto const alphas = std::make_shared<Transparency>(Transparency::PaletteAlphas);
  // The zeros make each palette entry fully transparent.
  unsigned char bytes[256] = {};
  alphas->setPaletteAlphas(bytes);
  StoredFrame const indices{.rows = 1,
                            .columns = 1,
                            .model = Attributes::TypeRgbPalette,
                            .palette = {1, 2, 3},
                            .properties = {alphas}};
  StoredFrame opaque = indices;
  opaque.properties.clear();
  for (auto const& [frame, isAsked] :
       {std::pair(rgba, true), {indices, true}, {opaque, false}}) {
    codec_.frames = {frame};
    FileReadDescriptor const source(FileSpecifier::forPath("/in/a.mem"), &codec_);
    for (int const bitsUsed : {24, 32}) {
      FileWriteDescriptor file(&codec_);
      file.createImageFrame(RgbModel(bitsUsed), Size(1, 1));
      // A loss is reported if the source had a property and the frame has no room for an alpha.
      // The picture with 32 bits lists none, so for it the answer stays true even with 24.
      bool const isLost = isAsked && bitsUsed == 24 && !frame.properties.empty();
      EXPECT_EQ(file.setProperties(&source), !isLost);
      file.writeImageFrame(new MemoryRows(Size(1, 1), RgbModel()));
      // The size is compared with a truth value: one property if the alpha is both wanted and
      // possible, otherwise none.
      EXPECT_EQ(codec_.written.back().properties.size(), isAsked && bitsUsed == 32);
    }
  }
}

TEST_F(FileWriteDescriptorTest, CopiesWithoutAlphaShowWhatIsClearOnWhite) {
  StoredFrame const rgba{.rows = 1,
                         .columns = 2,
                         .model = Attributes::TypeRgb,
                         .bitsPerPixel = Attributes::Bits32,
                         .bitsUsed = 32,
                         .listsProperties = false};
  StoredFrame opaque = rgba, light = rgba;
  opaque.bitsUsed = 24;
  light.model = Attributes::TypeRgb16f;
  light.bitsPerPixel = Attributes::Bits64;
  light.bitsUsed = 64;
  // The same pixels as above, but with a property that says they have an alpha. Without it the
  // source does not count as transparent for these frames.
  StoredFrame halvesOfColors = light;
  halvesOfColors.listsProperties = true;
  halvesOfColors.properties = {
      std::make_shared<FormatCodecTransparency>(FormatCodecTransparency::AlphaChannel)};
  RgbModel const colors, noAlpha(24);
  RgbGrayModel const gray, clearGray;
  // Grey 1 stands for clear, which is as good as white once it is laid on white, though the value
  // itself is almost black.
  clearGray.setTransparent(1);
  BitonalModel const bits = BitonalModel::whiteBlack();
  RgbModel16i const deep(64);
  RgbModel16f const halves(64);
  RgbColor const entries[] = {RgbColor(255, 0, 0, 128), RgbColor(0, 0, 0, 0)};
  RgbColor const solid[] = {RgbColor(255, 0, 0), RgbColor(0, 0, 0)};
  RgbPaletteModel const sprites(2, entries), solids(2, solid);
  Bytes const row{255, 0, 0, 128, 0, 0, 0, 0};  // half of red, and what is hidden
  // Red with alpha 128 keeps 255 in red, and white adds 255 - 128 = 127 to green and blue. The
  // second pixel has alpha 0 and becomes white, and both end up opaque.
  Bytes const onWhite{255, 127, 127, 255, 255, 255, 255, 255};
  // The same two pixels with 16 bits: alpha is 128 * 257 = 32896, white adds 65535 - 32896 =
  // 32639, and that is 127 * 257, so both bytes are 127.
  Bytes const deepRow{255, 255, 0, 0, 0, 0, 128, 128, 0, 0, 0, 0, 0, 0, 0, 0};
  Bytes const deepOnWhite{255, 255, 127, 127, 127, 127, 255, 255,  //
                          255, 255, 255, 255, 255, 255, 255, 255};
  // Source and models are held by reference and must outlive the table.
  struct Case {
    StoredFrame const& source;
    DataModel const& frame;
    DataModel const& rows;
    Bytes given, written;
    // Whether the codec accepts a transparency. If it does, the row is written as given, except
    // for a frame of 24 bits, which has no place for an alpha and gets white all the same. As
    // grey, half of red on white is 165, since the channels are weighted; a plain mean would be
    // 169. For bits, the clear pixel turns white and the black one sets its bit, giving 01000000.
    bool takesAlpha = false;
  } const cases[] = {
      {rgba, colors, colors, row, onWhite},
      {rgba, noAlpha, colors, row, onWhite, true},
      {rgba, gray, colors, row, {165, 255}},
      {rgba, deep, deep, deepRow, deepOnWhite},
      {rgba, bits, clearGray, {1, 0}, {0x40}},
      {rgba, colors, sprites, {0, 1}, onWhite},
      {rgba, solids, sprites, {0, 1}, {0, 1}},
      {rgba, colors, noAlpha, {1, 2, 3, 0, 4, 5, 6, 0}, {1, 2, 3, 255, 4, 5, 6, 255}},
      {rgba, colors, colors, row, row, true},
      {rgba, halves, halves, deepRow, deepRow},
      {light, colors, colors, row, row},
      {halvesOfColors, colors, colors, row, onWhite},
      {opaque, colors, colors, row, row}};
  codec_.frames = {opaque};
  FileReadDescriptor const another(FileSpecifier::forPath("/in/b.mem"), &codec_);
  for (Case const& each : cases) {
    codec_.frames = {each.source};
    // The codec serves all cases, so what the last one refused must not carry over.
    codec_.refusedProperties.clear();
    if (!each.takesAlpha)
      codec_.refusedProperties = {FormatCodecPropertyInterface::TransparencyProperty};
    FileReadDescriptor const source(FileSpecifier::forPath("/in/a.mem"), &codec_);
    FileWriteDescriptor file(&codec_);
    file.createImageFrame(each.frame, Size(2, 1));
    file.setProperties(&source);
    // Properties from a second, opaque source must not make the descriptor forget that the first
    // one was transparent.
    file.setProperties(&another);
    file.writeImageFrame(new MemoryRows(Size(2, 1), each.rows, each.given));
    EXPECT_EQ(codec_.written.back().pixels, each.written) << &each - cases;
  }

  // Bits refuse them as they do opaque ones, so that the host dithers them.
  codec_.frames = {rgba};
  FileReadDescriptor const source(FileSpecifier::forPath("/in/a.mem"), &codec_);
  for (auto const& [model, pixels] :
       {std::pair<DataModel const*, Bytes>(&colors, row), {&sprites, {0, 1}}}) {
    FileWriteDescriptor file(&codec_);
    file.createImageFrame(bits, Size(2, 1));
    file.setProperties(&source);
    // Being laid on white does not turn colours into bits: rows in colour are refused for a
    // bitonal frame here too.
    EXPECT_EQ(typeThrownBy<FileDescriptorException>([&] {
                file.writeImageFrame(new MemoryRows(Size(2, 1), *model, pixels));
              }),
              FileDescriptorException::NoDataModel);
  }
}

TEST_F(FileWriteDescriptorTest, PalettesBringTheirAlphasUnlessAClientHasOthers) {
  using Transparency = FormatCodecTransparency;
  RgbColor const hidden(1, 2, 3, 0);
  RgbPaletteModel const palette(1, &hidden);
  auto const numSet = [&](Transparency const& client) {
    FileWriteDescriptor file(&codec_);
    file.createImageFrame(palette, Size(1, 1));
    // A client's property is set after the frame was created and before the rows are written. The
    // palette's own alphas are added during writing, when it is known whether the client gave
    // some.
    file.setProperty(&client);
    file.writeImageFrame(new MemoryRows(Size(1, 1), palette));
    return codec_.written.back().properties.size();
  };
  EXPECT_EQ(numSet(Transparency(Transparency::AlphaChannel)), 2u);
  // The client's property is of the right kind but has no alphas, so the palette still brings its
  // own and two are written.
  EXPECT_EQ(numSet(Transparency(Transparency::PaletteAlphas)), 2u) << "it holds none";
  Transparency own(Transparency::PaletteAlphas);
  unsigned char alphas[256] = {};
  own.setPaletteAlphas(alphas);
  // With alphas inside, the client's property wins and is the one that is written.
  EXPECT_EQ(numSet(own), 1u);
}

TEST_F(FileWriteDescriptorTest, ReportsProgressUntilTheEnd) {
  Listener listener;
  session_.registerProgressCallback(&listener);
  for (bool const movesOn : {true, false}) {
    codec_.movesOnAfterLastRow = movesOn;
    listener.reports.clear();
    write(RgbGrayModel(), Size(1, 6));
    // Six rows are reported in steps of two.
    EXPECT_EQ(listener.reports, (std::vector{2, 4, 6}));
    listener.reports.clear();
    write(RgbGrayModel(), Size(1, 1000));
    // With 1000 rows the step is 11: 90 steps reach 990, and one more report is made for the last
    // row, 1000.
    EXPECT_EQ(listener.reports.size(), 91u);
    EXPECT_EQ(listener.reports[0], 11);
    EXPECT_EQ(listener.reports.back(), 1000);
  }
  // The listener is a local of this test and the session is not, so it has to be taken out before
  // it goes.
  session_.registerProgressCallback(nullptr);
}

TEST_F(FileWriteDescriptorTest, StopsWhenTheClientCancels) {
  Listener listener;
  listener.stopAt = 4;
  session_.registerProgressCallback(&listener);
  EXPECT_LE(write(RgbGrayModel(), Size(1, 50)), 0);
  // The report after row 4 is answered with false. Those four rows of one pixel were already with
  // the codec, and nothing follows them.
  EXPECT_EQ(codec_.written.at(0).pixels.size(), 4u);
  EXPECT_EQ(listener.reports, (std::vector{2, 4}));
  session_.registerProgressCallback(nullptr);
}

TEST_F(FileWriteDescriptorTest, DeletesTheRowsWhateverHappens) {
  FileWriteDescriptor file(&codec_);
  // No frame was created, so nothing can be written; the rows are deleted even so.
  EXPECT_LE(file.writeImageFrame(new MemoryRows(Size(1, 1), RgbGrayModel())), 0);
  EXPECT_EQ(MemoryRows::alive(), 0);
  file.createImageFrame(RgbGrayModel(), Size(1, 3));
  auto* const failing = new MemoryRows(Size(1, 3), RgbGrayModel());
  failing->failingAt(1);
  // The exception from row 1 gets through to the caller, and the rows are gone by then. The
  // pointer must not be used after this call.
  EXPECT_TRUE(thrownBy([&] { file.writeImageFrame(failing); }));
  EXPECT_EQ(MemoryRows::alive(), 0);
}

TEST_F(FileWriteDescriptorTest, WritesToStreamsAndAgainAfterClosing) {
  FileWriteDescriptor file(&codec_);
  // An empty specifier is refused and leaves the descriptor usable.
  EXPECT_FALSE(file.setFileSpecifier(FileSpecifier()));
  MemoryStream stream;
  file.setOutputStream(&stream);
  file.createImageFrame(RgbGrayModel(), Size(1, 1));
  EXPECT_GT(file.writeImageFrame(new MemoryRows(Size(1, 1), RgbGrayModel())), 0);
  file.closeFile();
  EXPECT_FALSE(file.requiredPropertiesSet());
  file.createImageFrame(RgbGrayModel(), Size(1, 1));
  // After closing, a new frame is what was lacking; the stream need not be set again.
  EXPECT_TRUE(file.requiredPropertiesSet());
}

TEST_F(FileWriteDescriptorTest, ListsTheCodecsThatCanWriteAnImage) {
  ImageFormatCodec const** codecs = nullptr;
  int count = -1;
  RgbGrayModel const model;
  // The array is made by the call and freed by the caller with delete[], also when the count is 0.
  // It has to be freed before the next call overwrites the pointer.
  FileWriteDescriptor::getCompatibleFormatCodecs(&model, Size(1, 1), codecs, count);
  EXPECT_EQ(count, 0);
  delete[] codecs;
  session_.registerFormatCodec(codec_);
  FileWriteDescriptor::getCompatibleFormatCodecs(&model, Size(1, 1), codecs, count);
  ASSERT_EQ(count, 1);
  // The entries point to the registered codecs themselves, so the array is freed but not what it
  // points to.
  EXPECT_EQ(codecs[0], &codec_);
  delete[] codecs;
}

}  // namespace
