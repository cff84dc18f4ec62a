// The colours of a coverage: a ".clr" file, or the document that describes it.

#include <algorithm>
#include <filesystem>
#include <pugixml.hpp>
#include <string_view>

#include "formats/BAIGrid/BAIGridDataset.h"
#include "formats/BAIGrid/BAIGridUtility.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/SideFile.h"
#include "formats/common/text/AsciiText.h"

using BAIGrid::Utility;
using CodecSupport::intOf;
using Orvi::StringBuffer;

namespace {

using Palette = BAIGridDataset::Palette;

// 16 MiB, the limit that textOf hands to SideFile::read for either kind of colour file.
constexpr std::int64_t largestFile = 16 << 20;
// A longer line ends the reading of a ".clr" file; the colours found before it are kept.
constexpr std::size_t longestLine = 1023;
/// In the document's list, where the next index follows without a blank.
constexpr std::size_t blueWidth = 11;

Orvi::FileSpecifier specifierOf(wchar_t const* path) {
  return {StringBuffer(path), Orvi::FileSpecifier::Path};
}

// A null path gives an empty text, from which neither reader below takes a palette.
std::string textOf(wchar_t const* path) {
  if (!path) return {};
  std::vector<std::uint8_t> const bytes = SideFile::read(specifierOf(path), largestFile);
  return {bytes.begin(), bytes.end()};
}

/// Only blanks part them: neither tabs nor line ends.
std::vector<std::string_view> wordsOf(std::string_view text) {
  std::vector<std::string_view> words;
  for (std::size_t end = 0, start;
       (start = text.find_first_not_of(' ', end)) != text.npos;) {
    // At the last word find gives npos; substr then cuts at the end of the text, and the next
    // search starts from npos and ends the loop.
    end = text.find(' ', start);
    words.push_back(text.substr(start, end - start));
  }
  return words;
}

/// Of several, the one named like the coverage, else the first by name. Empty for none.
std::wstring colourFileIn(std::wstring const& folder, std::string const& coverage) {
  // The folder has to end in a slash, because names are appended to it directly.
  std::vector<std::wstring> names;
  Utility::ReadDirW(folder, names);
  std::erase_if(names, [&](std::wstring const& name) {
    // A bare ".clr" has no name before the ending and is dropped, and so is an ending of mixed
    // case such as ".Clr".
    return name.size() <= 4 || !(name.ends_with(L".clr") || name.ends_with(L".CLR")) ||
           waccess((folder + name).c_str()) < 0;
  });
  if (names.empty()) return {};
  // A folder is listed in no particular order, so sorting is what makes the choice of names[0]
  // repeatable.
  std::ranges::sort(names);
  auto const own = std::ranges::find_if(names, [&](std::wstring const& name) {
    return CodecSupport::equalsIgnoringCase(StringBuffer::fromWide(name).toUtf8(),
                                            coverage + ".clr");
  });
  return folder + (own != names.end() ? *own : names[0]);
}

/// Comments and sections of character data cut it into pieces.
std::string textOf(pugi::xml_node element) {
  std::string text;
  for (pugi::xml_node const piece : element.children())
    if (piece.type() == pugi::node_pcdata || piece.type() == pugi::node_cdata)
      text += piece.value();
  return text;
}

// Scales a fraction to a byte and drops the rest: 0.5 gives 127.5 and so 127. The clamp comes
// before the cast because converting a double outside the range of the byte is undefined.
std::uint8_t channelOf(std::string_view fraction) {
  return static_cast<std::uint8_t>(
      std::clamp(CodecSupport::doubleOf(fraction) * 255, 0.0, 255.0));
}

/// After a heading, lines of an index and three fractions, beginning with index 0.
std::optional<Palette> listedColours(std::string_view text) {
  // The heading ends at the first '0' of the text. Without one, find gives npos, and min turns
  // that into the empty end of the text, since substr throws for a position past the size.
  auto const words = wordsOf(text.substr(std::min(text.find('0'), text.size())));
  // The first index stands alone; each colour then adds three words, as its blue is joined to the
  // next index. Three colours thus make 1 + 3 * 3 = 10 words, and 10 % 3 is 1.
  if (words.size() < 4 || words.size() % 3 != 1 || intOf(words[0]) != 0)
    return std::nullopt;
  // Indices that the list leaves out stay black.
  Palette palette{};
  int index = 0;
  // An index outside 0 to 255 ends the list, but the colours read so far still count.
  for (std::size_t i = 1; i < words.size() && index >= 0 && index <= 255; i += 3) {
    std::string_view const blue = words[i + 2];
    palette[3 * index] = channelOf(words[i]);
    palette[3 * index + 1] = channelOf(words[i + 1]);
    palette[3 * index + 2] = channelOf(blue.substr(0, blueWidth));
    // The first 11 characters are the blue, the rest is the next index: "0.2500000007" is
    // 0.250000000 followed by 7. A shorter word can't hold an index, so -1 ends the loop. After
    // the last colour the result no longer matters, because i has passed the words.
    index = blue.size() < blueWidth ? -1 : intOf(blue.substr(blueWidth));
  }
  return palette;
}

}  // namespace

// Looks for a ".clr" file in the coverage's own folder and then in its parent, and only then for
// Metadata.xml, the parent first this time. The first file found ends the search, even if no
// palette can be read from it, and joins files_, the coverage's list of files.
void BAIGridDataset::readPalette() {
  std::error_code ignored;
  // Resolving the path gives the folder's real name even for a path such as "a/b/..". On failure
  // the name is empty, and colourFileIn then falls back to the first file by name.
  std::string const name = std::filesystem::canonical(folder_, ignored).filename();
  std::wstring const own = StringBuffer::fromUtf8(folder_ + '/').toWide();
  std::wstring const parent = own + L"../";
  for (std::wstring const& folder : {own, parent}) {
    std::wstring const path = colourFileIn(folder, name);
    if (path.empty()) continue;
    readPaletteTableFromClr(path.c_str());
    files_.push_back(specifierOf(path.c_str()));
    return;
  }
  for (std::wstring const& folder : {parent, own}) {
    std::wstring const path = folder + L"Metadata.xml";
    if (waccess(path.c_str()) < 0) continue;
    readPaletteTableFromMetaDataXml(path.c_str());
    files_.push_back(specifierOf(path.c_str()));
    return;
  }
}

void BAIGridDataset::readPaletteTableFromClr(wchar_t const* path) {
  std::string const text = textOf(path);
  std::optional<Palette> palette;
  // takeLine is expected to cut the line off the front of rest, which is what brings the loop to
  // its end.
  for (std::string_view rest = text; !rest.empty();) {
    std::string_view const line = CodecSupport::takeLine(rest);
    if (line.size() > longestLine) break;
    auto const words = wordsOf(line);
    if (words.size() < 4 || words[0].starts_with('#')) continue;
    int const index = intOf(words[0]);
    if (index < 0 || index > 255) continue;
    // Made only at the first usable line, so a file without one leaves palette_ as it was. Later
    // lines for the same index overwrite earlier ones.
    if (!palette) palette.emplace();
    for (int i = 0; i < 3; ++i)
      (*palette)[3 * index + i] = static_cast<std::uint8_t>(intOf(words[1 + i]));
  }
  if (palette) palette_ = palette;
}

// Cuts the eainfo section out of the text and parses that alone. The colours come from its
// overview, the labels from the third attr of its detailed part. Unless both are there, palette_
// and labels_ stay unchanged.
void BAIGridDataset::readPaletteTableFromMetaDataXml(wchar_t const* path) {
  // The rest of the document needn't be well-formed.
  constexpr std::string_view endTag = "</eainfo>";
  std::string const text = textOf(path);
  std::size_t const start = text.find("<eainfo>"), end = text.find(endTag);
  pugi::xml_document document;
  // A missing start tag is npos, which is greater than any end and so fails the second test before
  // text[start] is reached. Pieces of blanks alone are kept, which pugixml drops by default;
  // otherwise words around a section of character data could run together.
  if (end == text.npos || start > end ||
      !document.load_buffer(&text[start], end + endTag.size() - start,
                            pugi::parse_default | pugi::parse_ws_pcdata,
                            pugi::encoding_utf8))
    return;
  pugi::xml_node const info = document.child("eainfo");
  // In pugixml a missing node gives an empty one, whose children and siblings are empty too, so
  // the single test of values below covers the whole chain.
  pugi::xml_node const values = info.child("detailed")
                                    .child("attr")
                                    .next_sibling("attr")
                                    .next_sibling("attr")
                                    .child("attrdomv");
  auto const palette = listedColours(textOf(info.child("overview").child("eaover")));
  if (!values || !palette) return;
  palette_ = palette;
  labels_.clear();
  for (pugi::xml_node const value : values.children("edom"))
    labels_.emplace(textOf(value.child("edomv")), textOf(value.child("edomvd")));
}
