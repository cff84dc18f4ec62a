#include <gtest/gtest.h>

#include <clocale>

#include "formats/common/io/OrviFormatsUtility.h"

namespace {

struct PathCase {
  char const* name;
  wchar_t const* path;
  Orvi::PathParts parts;
  wchar_t const* joined;
};

void PrintTo(PathCase const& path, std::ostream* out) { *out << path.name; }

class Paths : public testing::TestWithParam<PathCase> {};

TEST_P(Paths, AreSplitAndJoined) {
  PathCase const& path = GetParam();
  auto const parts = OrviFormatsUtility::splitPath(path.path);
  EXPECT_EQ(parts.drive, path.parts.drive);
  EXPECT_EQ(parts.folder, path.parts.folder);
  EXPECT_EQ(parts.name, path.parts.name);
  EXPECT_EQ(parts.extension, path.parts.extension);
  EXPECT_EQ(OrviFormatsUtility::joinPath(parts), path.joined);
}

INSTANTIATE_TEST_SUITE_P(
    All, Paths,
    testing::Values(
        PathCase{"Backslashes",
                 L"C:\\dir\\name.tar.gz",
                 {L"C:", L"/dir/", L"name.tar", L"gz"},
                 L"C:/dir/name.tar.gz"},
        PathCase{"Relative", L"dir/a.txt", {L"", L"dir/", L"a", L"txt"}, L"./dir/a.txt"},
        PathCase{"NameOnly", L"a", {L"", L"", L"a", L""}, L"a"},
        PathCase{"DotInFolder", L"/a.b/c", {L"", L"/a.b/", L"c", L""}, L"/a.b/c"},
        PathCase{"ColonInFolder",
                 L"/at 12:30/a.tif",
                 {L"", L"/at 12:30/", L"a", L"tif"},
                 L"/at 12:30/a.tif"}),
    [](auto const& info) { return info.param.name; });

TEST(MakePath, NeedsRoomForMoreThanTheText) {
  wchar_t path[16] = L"old";
  EXPECT_EQ(OrviFormatsUtility::makepath(12 * 4, path, L"", L"dir", L"a", L"txt"), -1);
  EXPECT_STREQ(path, L"");
  EXPECT_EQ(OrviFormatsUtility::makepath(12 * 4 + 1, path, nullptr, L"dir", L"a", L"txt"),
            0);
  EXPECT_STREQ(path, L"./dir/a.txt");
}

TEST(Letters, HaveTheSameOtherCaseInATurkishOrAzeriHost) {
  for (char const* name : {"az_AZ.UTF-8", "az_AZ.utf8", "tr_TR.UTF-8", "tr_TR.utf8"})
    if (std::setlocale(LC_ALL, name)) break;
  wchar_t small[] = L"BIL", capitals[] = L"bil";
  EXPECT_STREQ(OrviFormatsUtility::strlwr(small), L"bil");
  EXPECT_STREQ(OrviFormatsUtility::strupr(capitals), L"BIL");
  EXPECT_EQ(OrviFormatsUtility::strnicmp(L"BIL", L"bil", 3), 0);
  std::setlocale(LC_ALL, "C");
}

TEST(CompareWithoutCase, ShorterTextsDiffer) {
  EXPECT_EQ(OrviFormatsUtility::strnicmp(L"ABC", L"abc", 3), 0);
  EXPECT_EQ(OrviFormatsUtility::strnicmp(L"ABC", L"abc", 4), -1);
  EXPECT_EQ(OrviFormatsUtility::astrnicmp("Type x", "tYPe y", 5), 0);
}

}  // namespace
