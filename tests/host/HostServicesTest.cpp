#include <gtest/gtest.h>
#include <unistd.h>

#include <clocale>
#include <filesystem>

#include "core/image/Image.h"
#include "core/image/Internal.h"
#include "core/model/DataModel.h"
#include "core/session/ORVISession.h"
#include "formats/common/text/OrviResourceFinder.h"
#include "formats/common/text/TextTable.h"
#include "formats/OrviFormatCodecLibrary.h"
#include "host/TvHostImageAppServicesImp.h"
#include "tests/support/FakeCodec.h"
#include "tests/support/TemporaryFolder.h"

using testsupport::FakeCodec;

namespace {

TvHostImageAppServicesImp& services() {
  return dynamic_cast<TvHostImageAppServicesImp&>(*getTvHostImageAppServices());
}

std::string textOf(unsigned int number) {
  Orvi::StringBuffer text;
  OrviResourceFinder::formatLoadString(number, text);
  return text.toUtf8();
}

/// Has no text for the second of its three extensions.
struct TwoExtensions : FakeCodec {
  TwoExtensions() : FakeCodec("bmp") { name = "BMP"; }
  int getNumExtensions() const override { return 3; }
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override {
    if (index == 1) return false;
    text = Orvi::AsciiStringBuffer(index == 0 ? "bmp" : "dib");
    return true;
  }
};

TEST(HostServices, StartWithTheLibrary) {
  ASSERT_TRUE(pxorviGetOrviSession());
  EXPECT_EQ(pxorviGetOrviSession(), Orvi::gpSession);
  EXPECT_EQ(getTvHostImageAppServices(), getTvHostImageAppServices());
  int const count = OrviFormatCodecLibrary::numberOfCodecs();
  EXPECT_EQ(pxorviGetOrviSession()->numberOfRegisteredCodecs(), count);
  for (int i = 0; i < count; ++i)
    EXPECT_TRUE(
        services().formatCodecRegistered(*OrviFormatCodecLibrary::loadFormatCodec(i)));
}

TEST(HostServices, ListAllFormatsInTheOrderInWhichTheyAreAsked) {
  EXPECT_STREQ(services().imageFilterString(false),
               L"BMP:bmp,dib,rle;TIFF:tif,tiff;CALS:cal,mil,rst,cg4,gp4,cals;"
               L"Didorez:bil,bip,bsq;IG4:ig4;PICT:pct,pict;RLC:rlc;Targa:tga;PNG:png;"
               L"JPEG:jpg,jpeg;PCX:pcx;FLIC:flc,fli;GIF:gif;Multi-band TIFF:tif,tiff;"
               L"ASCII grid:asc,ascii;Binary grid:adf;DDS:dds;DEM:dem;"
               L"DOQ:doq,nes,nws,ses,sws;DTED:dt0,dt1,dt2;ECW:ecw;OpenEXR:exr;FAST:fst;"
               L"HDR:hdr,pic;JPEG 2000:jp2,j2k;NITF:ntf;PSD:psd");
}

TEST(HostServices, ForgetTheTextsOfACodecThatWasUnloaded) {
  constexpr TextTable::Text first[] = {{90001, "first"}}, second[] = {{90002, "second"}};
  auto unloaded = std::make_unique<TextTable>("en", first);
  TextTable const staying("en", second);
  unloaded.reset();
  EXPECT_EQ(TextTable::find(90001, "en"), nullptr);
  EXPECT_STREQ(TextTable::find(90002, "en"), "second");
  EXPECT_STREQ(TextTable::find(104, "en"), "BMP");
}

TEST(HostServices, NameTheRegisteredFormats) {
  services().unRegisterFormatCodecs();
  TwoExtensions bmp;
  FakeCodec png("png");
  png.name = "PNG";
  EXPECT_TRUE(services().registerFormatCodec(bmp));
  EXPECT_STREQ(services().imageFilterString(false), L"BMP:bmp,dib");
  FakeCodec nameless("any");
  nameless.name = "";
  EXPECT_TRUE(services().registerFormatCodec(nameless));
  EXPECT_TRUE(services().registerFormatCodec(png));
  EXPECT_STREQ(services().imageFilterString(false), L"BMP:bmp,dib;;PNG:png");
  EXPECT_STREQ(services().TvHostImageAppServicesFabric::imageFileExtensions(false),
               L"bmp;dib;png");
  EXPECT_FALSE(services().unRegisterFormatCodec(bmp));
  EXPECT_TRUE(services().formatCodecRegistered(bmp));
}

TEST(HostServices, AnswerWithoutASession) {
  deleteORVISession();
  FakeCodec codec;
  EXPECT_FALSE(services().registerFormatCodec(codec));
  EXPECT_FALSE(services().formatCodecRegistered(codec));
  EXPECT_STREQ(services().imageFilterString(true), L"");
  EXPECT_EQ(services().registerProgressCallback(nullptr), nullptr);
  EXPECT_EQ(services().loadExternalFormatCodec(L"any"), 0);
  EXPECT_EQ(pxorviGetOrviSession(), nullptr);
}

/// What stays until the process ends isn't a leak.
void const* volatile kept;

TEST(HostServices, EndBeforeAStaticImage) {
  Orvi::DataModel const model(Orvi::DataModel::DataUnsigned, Orvi::DataModel::Bits8, 8);
  static Orvi::Image image(Orvi::Size(100, 100), &model, model.pixelType(),
                           Orvi::DataModel::Tile256);
  kept = Orvi::Internal::getRep(&image);
  deleteORVISession();
}

TEST(HostServices, KeepTheExtensionOfTheHost) {
  static auto* const mine = reinterpret_cast<TvHostImageAppServicesEx*>(&services());
  EXPECT_EQ(getTvHostImageAppServicesEx(), nullptr);
  setTvHostImageAppServiceLoaderFuncPtr([] { setTvHostImageAppServicesEx(mine); });
  EXPECT_EQ(getTvHostImageAppServicesEx(), mine);
}

TEST(CodecTexts, FollowTheLanguage) {
  static constexpr TextTable::Text texts[] = {{15111, "NAD27 (de)"}};
  TextTable const german("de", texts);
  EXPECT_EQ(textOf(15111), "NAD27");
  EXPECT_STREQ(TextTable::find(15111, "de_AT.UTF-8"), "NAD27 (de)");
  EXPECT_EQ(TextTable::find(15112, "de_AT.UTF-8"), nullptr);
  OrviFormatCodecLibrary::registerPropertyStringProvider(nullptr);
  EXPECT_EQ(textOf(15111), "15111");
}

struct ModuleCase {
  char const* name;
  int answer;  // 100 and what the module was told
};

class ExternalCodec : public testing::TestWithParam<ModuleCase> {};

TEST_P(ExternalCodec, IsAskedBeforeItIsKept) {
  int const before = pxorviGetOrviSession()->numberOfRegisteredCodecs();
  Orvi::StringBuffer const path = Orvi::StringBuffer::fromUtf8(
      std::string(TEST_MODULE_FOLDER "/") + GetParam().name + ".so");
  EXPECT_EQ(services().loadExternalFormatCodec(path.toWide()), GetParam().answer);
  int const added = pxorviGetOrviSession()->numberOfRegisteredCodecs() - before;
  EXPECT_EQ(added, GetParam().answer ? 1 : 0);
  bool const isNamed =
      std::wstring(services().imageFilterString(false)).find(L"External:ext") !=
      std::wstring::npos;
  EXPECT_EQ(isNamed, added == 1);
  kept = pxorviGetOrviSession()->getCodecAt(before);
}

INSTANTIATE_TEST_SUITE_P(Module, ExternalCodec,
                         testing::Values(ModuleCase{"codec", 100},
                                         ModuleCase{"codec_of_another_version", 0},
                                         ModuleCase{"codec_without_error_entry", 0},
                                         ModuleCase{"missing", 0}),
                         [](auto const& info) { return info.param.name; });

}  // namespace
