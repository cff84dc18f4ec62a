/*
 * Checks the session: its choice of a codec for a file, its registry of codecs, callbacks and
 * cleanups, and its creation and end. There is one session at a time, reached through a global
 * pointer, so tests that need a new one delete the current one first. Fake codecs with fixed
 * answers make the order in which the session asks visible.
 */
#include "core/session/ORVISession.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/base/PathParts.h"
#include "tests/support/FakeCodec.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using Orvi::FileIOException;
using Orvi::FileSpecifier;
using Orvi::ImageFormatCodec;
using Orvi::ORVISession;
using Orvi::ORVISettingsException;
using testsupport::FakeCodec;
using testsupport::thrownBy;
using testsupport::typeThrownBy;

namespace {

class ORVISessionTest : public testsupport::SessionTest {
 protected:
  FileSpecifier file(char const* name) { return testsupport::specifier(folder_ / name); }
};

constexpr int strong = ImageFormatCodec::RecognisedByContent;
constexpr int weak = ImageFormatCodec::RecognisedWeakly;

struct ChoiceCase {
  char const* name;
  char const* file;
  std::vector<FakeCodec> codecs;
  // What selectFormatCodec returns, also when no codec is chosen.
  int answer;
  int chosen;  // position, or -1
};

class CodecChoice : public ORVISessionTest,
                    public testing::WithParamInterface<ChoiceCase> {};

// Registers the codecs in order and compares both results. For "x.tga" the first tga codec answers
// 2, so the strong bmp codec with its 3 is chosen, ahead of the second tga codec with 0. A weak
// codec that answers 3 is not chosen, but its answer is still returned.
TEST_P(CodecChoice, AsksInFourPasses) {
  // The session keeps the addresses of the codecs, so this vector must not grow after they are
  // registered.
  std::vector<FakeCodec> codecs = GetParam().codecs;
  for (FakeCodec& codec : codecs) ASSERT_TRUE(session_.registerFormatCodec(codec));
  // Marks the pointer, to show that it stays untouched when no codec fits.
  FakeCodec const before;
  ImageFormatCodec const* chosen = &before;
  EXPECT_EQ(session_.selectFormatCodec(file(GetParam().file), chosen), GetParam().answer);
  EXPECT_EQ(chosen, GetParam().chosen < 0 ? &before : &codecs[GetParam().chosen]);
}

// Each codec: extension, decodability type, answer to the probe (-1: it throws).
INSTANTIATE_TEST_SUITE_P(
    Session, CodecChoice,
    testing::Values(
        ChoiceCase{"ByExtension", "x.TGA", {{"bmp", strong, 0}, {"tga", weak, 1}}, 1, 1},
        ChoiceCase{"ByContentWhenTheExtensionIsWrong",
                   "x.tga",
                   {{"tga", weak, 2}, {"tga", weak, 0}, {"bmp", strong, 3}},
                   3,
                   2},
        ChoiceCase{"WithoutAnExtension", "tga", {{"tga", weak, 1}, {"", weak, 0}}, 0, 1},
        ChoiceCase{"AnUnsupportedVariantLast",
                   "x.y",
                   {{"a", weak, 3}, {"b", weak, 1}, {"c", strong, 2}},
                   1,
                   1},
        ChoiceCase{"NobodyButTheLastAnswerIsKept",
                   "x.y",
                   {{"a", weak, 2}, {"b", weak, 3}},
                   3,
                   -1},
        ChoiceCase{"AThrowingProbeIsPassedOver",
                   "x.bmp",
                   {{"bmp", strong, -1}, {"bmp", strong, 0}},
                   0,
                   1},
        ChoiceCase{"NoCodecs", "x.bmp", {}, 2, -1}),
    [](auto const& info) { return info.param.name; });

TEST_F(ORVISessionTest, KeepsARegistryOfCodecs) {
  FakeCodec codec, other, old;
  // Another major version than the default one is refused, and the refused codec does not count.
  old.major = 6;
  EXPECT_TRUE(session_.registerFormatCodec(codec));
  EXPECT_TRUE(session_.registerFormatCodec(other));
  EXPECT_FALSE(session_.registerFormatCodec(old));
  EXPECT_EQ(session_.numberOfRegisteredCodecs(), 2);
  EXPECT_EQ(session_.getCodecAt(1), &other);
  EXPECT_EQ(session_.getCodecAt(-1), nullptr);
  EXPECT_EQ(session_.getCodecAt(2), nullptr);
  // The codecs behind a removed one move up, so other goes from position 1 to 0. Positions
  // obtained earlier no longer hold.
  session_.unregisterFormatCodec(codec);
  EXPECT_EQ(session_.getCodecAt(0), &other);
}

TEST_F(ORVISessionTest, HandsBackWhatIsReplaced) {
  struct Callback : Orvi::ProgressCallbackInterface {
    bool onProcessRow(int, int) override { return false; }
  } callback;
  // Registering returns the callback that was active until then. Null brings back the initial one,
  // and hasRegisteredCallback does not count that as registered.
  auto* const silent = session_.registerProgressCallback(&callback);
  EXPECT_TRUE(session_.hasRegisteredCallback());
  EXPECT_EQ(session_.registerProgressCallback(nullptr), &callback);
  EXPECT_FALSE(session_.hasRegisteredCallback());
  EXPECT_EQ(session_.progressCallback(), silent);
}

TEST_F(ORVISessionTest, CleansUpBackwardsAndMakesRoomForAnother) {
  // A local class cannot use the ordinary variables of its function, hence static.
  static std::string order;
  struct Cleanup : Orvi::GlobalCleanupInterface {
    explicit Cleanup(char name) : name_(name) {}
    ~Cleanup() override { order += '.'; }
    void deallocate() override { order += name_; }
    char name_;
  };
  // While a session exists, the call returns that one and ignores the new page file.
  EXPECT_EQ(newORVISession(file("other"), 0), &session_);
  session_.registerGlobalPointer(new Cleanup('a'));
  session_.registerGlobalPointer(new Cleanup('b'));
  deleteORVISession();
  // The last one registered goes first, and each is deleted right after its deallocate: "b." comes
  // before "a.". The session thus owns what is registered, and the pointers must come from new.
  EXPECT_EQ(order, "b.a.");
  EXPECT_EQ(Orvi::gpSession, nullptr);
  EXPECT_EQ(typeThrownBy<ORVISettingsException>([] { ORVISession::Session(); }),
            ORVISettingsException::NoSession);
  EXPECT_NE(newORVISession(file("other"), 0), nullptr);
}

TEST_F(ORVISessionTest, LeavesNothingWhenThereIsNoPageFile) {
  deleteORVISession();
  // The first path lies in a folder that does not exist, the second specifier has no path at all.
  // Both must fail without leaving a global pointer behind.
  for (FileSpecifier const& impossible : {file("no/folder"), FileSpecifier()}) {
    EXPECT_EQ(typeThrownBy<FileIOException>([&] { newORVISession(impossible, 0); }),
              FileIOException::PageFileNotOpened);
    EXPECT_EQ(Orvi::gpSession, nullptr);
  }
}

TEST_F(ORVISessionTest, FindsFilesThatCanBeRead) {
  testsupport::writeFile(folder_ / "a\u00E4", "text");
  EXPECT_TRUE(ORVISession::doesFileExist(file("a\u00E4")));
  EXPECT_FALSE(ORVISession::doesFileExist(file("b")));
  // A folder exists but is not a file that can be read. A specifier of the ImageReference kind is
  // refused too, even though its text names a real file.
  EXPECT_FALSE(ORVISession::doesFileExist(testsupport::specifier(folder_.path())));
  EXPECT_FALSE(ORVISession::doesFileExist(
      FileSpecifier(file("a\u00E4").string(), FileSpecifier::ImageReference)));
}

TEST(PathParts, AreSplitAtTheLastSeparators) {
  // Backslashes come out as slashes, and the drive is cut off the folder. Only the last dot of the
  // file name separates the extension, so "sheet.1" stays whole, and the extension keeps its
  // capitals.
  Orvi::PathParts const parts = Orvi::pathParts(L"C:\\maps.old/sheet.1.TIF");
  EXPECT_EQ(parts.drive, L"C:");
  EXPECT_EQ(parts.folder, L"/maps.old/");
  EXPECT_EQ(parts.name, L"sheet.1");
  EXPECT_EQ(parts.extension, L"TIF");
  EXPECT_EQ(Orvi::pathParts(L"maps.old/sheet").extension, L"");
}

}  // namespace
