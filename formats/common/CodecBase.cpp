/*
 * Answers the questions that CodecBase passes on, from the constant CodecFacts of a codec and
 * without any state. Versions and extensions are parsed from text on each call; names are loaded
 * by number. The end serves copies of open images: CopyFinder withholds side files while the copy
 * opens, and sharingSideFiles() then gives it those of the source.
 */
#include "formats/common/CodecBase.h"

#include <algorithm>
#include <charconv>

#include "core/base/StringBuffer.h"
#include "formats/common/ReadFileBase.h"
#include "formats/common/text/OrviResourceFinder.h"

namespace CodecSupport {

void libVersion(CodecFacts const& facts, unsigned int& first, unsigned int& second,
                unsigned int& third, unsigned int& fourth, unsigned int& fifth) {
  std::string_view rest = facts.buildRecord;
  auto const skipField = [&rest] {
    // Without a further comma find() gives npos, and the minimum then drops the whole rest. `rest`
    // must not be empty, or size() - 1 would wrap around.
    rest.remove_prefix(std::min(rest.find(','), rest.size() - 1) + 1);
  };
  // For ",7,0,1," the three skips drop the empty field before the first comma, the 7 and the 0, so
  // reading starts at 1.
  for (int i = 0; i < 3 && !rest.empty(); ++i) skipField();
  for (unsigned int* number : {&first, &second, &third, &fourth, &fifth}) {
    *number = 0;
    // from_chars leaves the number alone when it fails, so missing or unreadable fields stay 0.
    std::from_chars(rest.data(), rest.data() + rest.size(), *number);
    if (!rest.empty()) skipField();
  }
}

int numExtensions(CodecFacts const& facts) {
  auto const& texts = facts.extensionTexts;
  return static_cast<int>(std::find(texts.begin(), texts.end(), 0) - texts.begin());
}

bool extensionText(CodecFacts const& facts, int index, Orvi::StringBuffer& text) {
  if (index < 0 || index >= numExtensions(facts)) index = 0;
  return loadText(facts.extensionTexts[static_cast<std::size_t>(index)], text);
}

// The text is emptied if there is no number or loading fails, so nothing from before the call
// remains in it.
void copyrightText(CodecFacts const& facts, Orvi::StringBuffer& text) {
  if (facts.copyrightText == 0 || !loadText(facts.copyrightText, text))
    text = Orvi::AsciiStringBuffer();
}

// Each known extension takes three letters and a blank, hence steps of 4. Case counts, and a given
// extension of fewer than three letters matches none.
bool matchesExtension(CodecFacts const& facts, char const* extension) {
  if (!extension) return false;
  std::string_view given(extension);
  if (given.starts_with('.')) given.remove_prefix(1);
  // Longer extensions match too: "tiff" is "tif".
  for (std::string_view known = facts.extensions; known.size() >= 3;
       known.remove_prefix(std::min<std::size_t>(4, known.size())))
    if (given.substr(0, 3) == known.substr(0, 3)) return true;
  return false;
}

bool loadText(unsigned int number, Orvi::StringBuffer& text) {
  return OrviResourceFinder::formatLoadString(number, text);
}

Orvi::ReadImageFileInterface* sharingSideFiles(
    Orvi::ReadImageFileInterface* copy, Orvi::ReadImageFileInterface const& source) {
  // The casts also cover a null copy and files of other classes, which are returned as they came.
  auto const* const from = dynamic_cast<ReadFileBase const*>(&source);
  if (auto* const to = dynamic_cast<ReadFileBase*>(copy); to && from)
    to->shareSideFiles(*from);
  return copy;
}

bool CopyFinder::findReferencedFile(Orvi::ImageFormatCodec const& codec,
                                    Orvi::FileSpecifier const& knownFile,
                                    Orvi::FileSpecifier const& wanted,
                                    Orvi::FileSpecifier& found) {
  return finder_.findReferencedFile(codec, knownFile, wanted, found);
}

bool CopyFinder::findFile(Orvi::ImageFormatCodec const&, Orvi::FileSpecifier const&,
                          Orvi::StringBuffer const&, Orvi::FileSpecifier&) {
  return false;
}

}  // namespace CodecSupport
