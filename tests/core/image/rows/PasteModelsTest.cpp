/*
 * Pastes and blends single rows into images of the same width, with equal and with different
 * models, and compares the bytes that come out. The tests of PasteOfModels run twice, on an image
 * in tiles and on a client's buffer. show() makes the image and fixes the width, so it comes
 * before paste(), which lays a row at the origin and reads the image back through shown(). The
 * expected bytes settle what transparency means for each pair of models.
 */
#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "core/image/Image.h"
#include "core/image/ImageException.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/BitonalModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using namespace testsupport;

namespace {

using Bytes = std::vector<std::uint8_t>;

/// Rows of one row into an image of one row: one of the library's own, or a client's
/// pixels.
class PasteOfModels : public SessionTest, public testing::WithParamInterface<bool> {
 protected:
  void show(DataModel const& model, Bytes const& row) {
    // The width follows from the bytes: 8 of them are 64 pixels of 1 bit or 2 of 32 bits. Rows
    // pasted later take the same size.
    size_ = {
        static_cast<int>(row.size()) * 8 / DataModel::bitsPerPixel(model.bitsPerPixel()),
        1};
    pixels_ = row;
    if (GetParam())
      image_ = std::make_unique<Image>(pixels_.data(), static_cast<int>(row.size()),
                                       static_cast<int>(row.size()), size_, &model);
    else
      image_ = std::make_unique<Image>(new MemoryRows(size_, model, row),
                                       DataModel::TileAutomatic);
  }
  Bytes paste(DataModel const& model, Bytes const& row, bool transparent) {
    rep().paste(new MemoryRows(size_, model, row), {}, transparent);
    return shown();
  }
  Bytes shown() {
    return collectRows(std::unique_ptr<RowProviderInterface>(rep().read(size_, {})));
  }
  ImageRep& rep() { return *Internal::getRep(image_.get()); }

  Size size_;
  // Stands before image_ so that it outlives it, since a client's image works in this buffer.
  Bytes pixels_;
  std::unique_ptr<Image> image_;
};

TEST_P(PasteOfModels, LaysColoursOverEachOther) {
  RgbModel const rgba(32);
  Bytes const ground{1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 0, 0, 0, 0, 1},
      above{10, 20, 30, 0, 40, 50, 60, 128, 40, 50, 60, 7, 0, 0, 0, 1};
  show(rgba, ground);
  // Alpha 0 leaves the ground. The second pixel is mixed: (40 * 128 + 4 * 127) / 255 is 22. An
  // invisible ground takes the new pixel unchanged, and two alphas of 1 add up to 2.
  EXPECT_EQ(paste(rgba, above, true),
            (Bytes{1, 2, 3, 255, 22, 28, 33, 255, 40, 50, 60, 7, 0, 0, 0, 2}));
  EXPECT_EQ(paste(rgba, above, false), above);
  // What has no alpha is opaque.
  show(RgbModel(24), ground);
  // The third pixel now has an opaque ground: (40 * 7 + 7 * 248) / 255 rounds to 8.
  EXPECT_EQ(paste(rgba, above, true),
            (Bytes{1, 2, 3, 255, 22, 28, 33, 255, 8, 9, 10, 255, 0, 0, 0, 255}));
  // Where colours can't be mixed, the stronger one is shown.
  show(RgbGrayModel(), {1, 2, 3, 4, 5, 6, 7, 8});
  Bytes soft(32);
  // The border lies between these two alphas: the first pixel keeps its 1, the second becomes
  // black.
  soft[3] = 127, soft[7] = 128;
  EXPECT_EQ(paste(rgba, soft, true), (Bytes{1, 0, 3, 4, 5, 6, 7, 8}));
}

TEST_P(PasteOfModels, DeepColoursKeepTheGreaterAlpha) {
  RgbModel16i const deep(64);
  Bytes const soft{1, 1, 2, 2, 3, 3, 0, 200}, ground{9, 9, 9, 9, 9, 9, 255, 255};
  show(deep, ground);
  // Components have 16 bits, low byte first. The input's colours replace the ground's without
  // mixing, and the alpha stays 0xFFFF because 0xC800 is lower.
  EXPECT_EQ(paste(deep, soft, true), (Bytes{1, 1, 2, 2, 3, 3, 255, 255}));
  show(deep, Bytes(8));
  EXPECT_EQ(paste(deep, soft, true), soft);
  show(deep, ground);
  EXPECT_EQ(paste(deep, soft, false), soft);
  // Sharp kernels leave alphas a little below 0.
  RgbModel16f const halves(64);
  Bytes const title{0, 0x3C, 0, 0x3C, 0, 0x3C, 0, 0x3C};
  // The alpha 0x8001 is the half float just below 0. It has to lose against 1.0 (0x3C00), although
  // it is larger as an unsigned integer.
  show(halves, {0, 0, 0, 0, 0, 0, 1, 0x80});
  EXPECT_EQ(paste(halves, title, true), title);
}

TEST_P(PasteOfModels, LeavesOutInvisibleColoursInGreys) {
  show(RgbGrayModel(), {1, 2, 3, 4, 5, 6, 7, 8});
  Bytes const stamp{9, 9, 9, 0,   9,  9,  9,  255, 40, 40, 40, 255, 9, 9, 9, 0,
                    9, 9, 9, 255, 50, 50, 50, 0,   50, 50, 50, 0,   8, 8, 8, 255};
  // The grey 9 comes with alpha 0 and with 255, so the alpha decides and not the colour.
  EXPECT_EQ(paste(RgbModel(32), stamp, true), (Bytes{1, 9, 40, 4, 9, 6, 7, 8}));
}

TEST_P(PasteOfModels, LeavesOutTransparentGreys) {
  RgbGrayModel gray;
  gray.setTransparent(17);
  show(RgbGrayModel(), {1, 2, 3, 4, 5, 6, 7, 8});
  EXPECT_EQ(paste(gray, {17, 18, 17, 18, 0, 255, 17, 16}, true),
            (Bytes{1, 18, 3, 18, 0, 255, 7, 16}));
}

TEST_P(PasteOfModels, TellsPalettesWithOtherAlphasApart) {
  constexpr RgbColor black(0, 0, 0), white(255, 255, 255);
  RgbColor const entries[] = {black.withAlpha(0), white, black},
                 given[] = {black, white, black.withAlpha(0)};
  // Entries 0 and 2 of the image differ in alpha alone. Input 0 is opaque black and must become 2;
  // input 2 is clear and leaves the ground's 1.
  show(RgbPaletteModel(3, entries), Bytes(8, 1));
  EXPECT_EQ(paste(RgbPaletteModel(3, given), {0, 1, 2, 0, 1, 2, 0, 1}, true),
            (Bytes{2, 1, 1, 2, 1, 1, 2, 1}));
}

struct Row {
  std::shared_ptr<DataModel const> model;
  Bytes pixels;
};

// A black pixel that can't be seen, and one that can, from every model into every other.
TEST_P(PasteOfModels, ShowsJustWhatCanBeSeen) {
  constexpr RgbColor black(0, 0, 0), white(255, 255, 255), clear = black.withAlpha(0);
  constexpr RgbColor two[] = {clear, black}, other[] = {black, clear},
                     three[] = {white, clear, black};
  auto const gray = std::make_shared<RgbGrayModel>();
  gray->setTransparent(1);
  // In each stamp the first pixel is clear and the second black. 0x40 and 0x80 say so for two
  // palettes in opposite order.
  Row const stamps[] = {{std::make_shared<RgbPaletteModel>(2, two), {0, 1}},
                        {gray, {1, 0}},
                        {std::make_shared<BitonalModel>(2, two), {0x40}},
                        {std::make_shared<BitonalModel>(2, other), {0x80}},
                        {std::make_shared<RgbModel>(32), {9, 9, 9, 0, 0, 0, 0, 255}},
                        {std::make_shared<RgbModel16i>(64),
                         {9, 9, 9, 9, 9, 9, 0, 0, 0, 0, 0, 0, 0, 0, 255, 255}}};
  Row const images[] = {
      {std::make_shared<RgbGrayModel>(), Bytes(2, 255)},
      {std::make_shared<RgbPaletteModel>(3, three), Bytes(2)},
      {std::shared_ptr<DataModel>(BitonalModel::blackWhite().clone()), {0xC0}},
      {std::make_shared<RgbModel>(32), Bytes(8, 255)},
      {std::make_shared<RgbModel16i>(64), Bytes(16, 255)}};

  // Not left to show(), which would count 8 pixels in one byte of bits.
  size_ = {2, 1};
  int pasted = 0;
  for (Row const& image : images)
    for (Row const& stamp : stamps) {
      DataModel const& model = *image.model;
      pixels_ = image.pixels;
      // 16 bytes hold the longest row, two pixels of 64 bits, and are the stride of the client's
      // image.
      pixels_.resize(16);
      if (GetParam())
        image_ = std::make_unique<Image>(pixels_.data(), 16, 16, size_, &model);
      else
        image_ = std::make_unique<Image>(new MemoryRows(size_, model, pixels_),
                                         DataModel::TileAutomatic);
      // Pairs that can't be converted throw and are passed over. The count makes sure that more
      // than 15 of the 30 are compared.
      if (thrownBy([&] { paste(*stamp.model, stamp.pixels, true); })) continue;
      ++pasted;
      std::unique_ptr<RowProviderInterface> rows(rep().read(size_, {}));
      Bytes const seen = collectRows(convertRows(rows, RgbModel(32)));
      EXPECT_EQ(seen, (Bytes{255, 255, 255, 255, 0, 0, 0, 255}))
          << stamp.model->dataModelType() << " in " << model.dataModelType();
    }
  EXPECT_GT(pasted, 15);
}

TEST_P(PasteOfModels, TakesOnlyBitsForTransparentThatWereBits) {
  show(BitonalModel::blackWhite(), {0xF0, 0, 0, 0, 0, 0, 0, 0});
  Bytes stamp(64, 255);
  stamp[0] = 0;
  // The grey 0 is drawn as black and the 255s as white, which gives 0111 1111. Were zeros left
  // out, as with an input of bits, the first pixel would stay white.
  EXPECT_EQ(paste(RgbGrayModel(), stamp, true)[0], 0x7F);
}

TEST_P(PasteOfModels, KeepsThePlacesOfPackedColours) {
  RgbModel5b const fields555,
      fields565(RgbModelAttributes::Rgb, DataModel::OrderBgr, DataModel::Fields565);
  // Red, green and blue, with the bit of their alpha.
  Bytes const in555{0, 0xFC, 0xE0, 0x83, 0x1F, 0x80, 0, 0x80},
      in565{0, 0xF8, 0xE0, 7, 0x1F, 0, 0, 0};
  // Green is 0x83E0 in 555 with its alpha bit and 0x07E0 in 565, where it has 6 bits. The way back
  // has to set the alpha bit again.
  show(fields565, Bytes(8, 9));
  EXPECT_EQ(paste(fields555, in555, false), in565);
  show(fields555, Bytes(8, 9));
  EXPECT_EQ(paste(fields565, in565, false), in555);
}

TEST_P(PasteOfModels, WhiteIsTheHighestOfSignedNumbers) {
  show(RgbGrayModel16i(DataModel::DataSigned, 16), Bytes(8));
  // Values above 0x7FFF are held there. With its bits kept, 0x8000 would be the lowest number.
  EXPECT_EQ(paste(RgbGrayModel16i(), {1, 0, 0xFF, 0x7F, 0, 0x80, 0xFF, 0xFF}, false),
            (Bytes{1, 0, 0xFF, 0x7F, 0xFF, 0x7F, 0xFF, 0x7F}));
  EXPECT_EQ(paste(RgbModel16i(64), Bytes(32, 0xFF), false),
            (Bytes{0xFF, 0x7F, 0xFF, 0x7F, 0xFF, 0x7F, 0xFF, 0x7F}));
}

TEST_P(PasteOfModels, KeepsBlackBlack) {
  show(BitonalModel::blackWhite(), {0xF0, 0xF0, 0, 0, 0, 0, 0, 0});
  Bytes const scan{0xCC, 0x0F, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};
  // A 1 has opposite colours in the two models, so the bits are inverted: 0xCC becomes 0x33.
  EXPECT_EQ(paste(BitonalModel::whiteBlack(), scan, false),
            (Bytes{0x33, 0xF0, 0, 0, 0, 0, 0, 0}));
}

TEST_P(PasteOfModels, MixesColours) {
  RgbModel const rgba(32);
  show(rgba, {100, 100, 0, 9, 100, 100, 0, 9});
  rep().blend(new MemoryRows(size_, rgba, {200, 0, 255, 255, 200, 0, 255, 0}), {}, 128,
              true);
  // A weight of 128 is about half: 100 and 200 give 149. The image keeps its alpha of 9, and an
  // input pixel with alpha 0 changes nothing.
  EXPECT_EQ(shown(), (Bytes{149, 49, 128, 9, 100, 100, 0, 9}));
}

TEST_P(PasteOfModels, RefusesWhatItCannotConvert) {
  DataModel const plain(DataModel::DataUnsigned, DataModel::Bits16, 16);
  show(RgbGrayModel(), Bytes(8));
  EXPECT_EQ(typeThrownBy<ImageException>([&] { paste(plain, Bytes(16), false); }),
            ImageException::IncompatibleModel);
  EXPECT_EQ(typeThrownBy<ImageException>([&] {
              rep().blend(new MemoryRows(size_, RgbGrayModel()), {}, 128, false);
            }),
            ImageException::NotRgb);
  // Rows handed to the image are freed even when it refuses them.
  EXPECT_EQ(MemoryRows::alive(), 0);
}

INSTANTIATE_TEST_SUITE_P(Images, PasteOfModels, testing::Bool(), [](auto const& info) {
  return info.param ? "OfAClient" : "InTiles";
});

class TransparentBits : public SessionTest {};

TEST_F(TransparentBits, AreThoseOfTheInput) {
  Size const size(64, 1);
  // The input's ones are drawn and its zeros left out, whichever colours they stand for. On 0xAA,
  // white ones give AA | CC = EE and black ones AA & ~CC = 22.
  for (bool const same : {true, false}) {
    Image image(new MemoryRows(size, BitonalModel::blackWhite(), {0xFF, 0, 0xAA}),
                DataModel::TileAutomatic);
    image.paste(new MemoryRows(
                    size, same ? BitonalModel::blackWhite() : BitonalModel::whiteBlack(),
                    {0xCC, 0xCC, 0xCC}),
                {}, true);
    Bytes const shown = collectRows(
        std::unique_ptr<RowProviderInterface>(Internal::getRep(&image)->read(size, {})));
    // The input's ones are white in the first round and black in the second.
    EXPECT_EQ(shown, same ? (Bytes{0xFF, 0xCC, 0xEE, 0, 0, 0, 0, 0})
                          : (Bytes{0x33, 0, 0x22, 0, 0, 0, 0, 0}));
  }
}

}  // namespace
