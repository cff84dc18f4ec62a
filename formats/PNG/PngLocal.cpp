/*
 * Decides which properties a PNG frame has and what they are called. For an open file it asks
 * libpng which chunks are there and builds properties from them; for a frame to be written it
 * builds default ones that suit the colour type. The set that is listed and the set that answers
 * by name are filled separately, because their contents differ, with the common part in the two
 * helpers for plain chunks.
 */
#include "formats/PNG/PngLocal.h"

#include <png.h>

#include <algorithm>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/runtime/TextConversion.h"
#include "formats/PNG/PngHeader.h"

using Orvi::AsciiStringBuffer;
using Orvi::StringBuffer;

namespace PngLocal {

namespace {

using Property = Orvi::FormatCodecPropertyInterface;

/// By PngIdentifier.
constexpr unsigned int nameTexts[] = {11105, 11111, 11123, 11137, 11167, 11169,
                                      11139, 11141, 11143, 11145, 11147, 11149,
                                      11151, 11153, 11155, 11157, 11185};
constexpr int longestOfferedText = 4096;

// Callers pass temporaries, so the pointer is good only until appendProperty returns.
void append(PngPropertySetIterator& set, Property const& property) {
  set.appendProperty(&property);
}

// The entries belong to libpng's info structure, and the span must not outlive it. A file without
// texts gives an empty span.
std::span<png_text const> textsOf(png_structp png, png_infop info) {
  png_textp entries = nullptr;
  int const count = png_get_text(png, info, &entries, nullptr);
  return {entries, static_cast<std::size_t>(count)};
}

std::optional<PngText::Keyword> keywordOf(png_text const& entry) {
  auto const& keywords = PngText::mcpKeywords;
  auto const found =
      std::find(keywords.begin(), keywords.end(), std::string_view(entry.key));
  if (found == keywords.end()) return std::nullopt;
  // The position in the table is the keyword's number, so table and enum must keep the same order.
  return PngText::Keyword(found - keywords.begin());
}

/// Files have Latin-1, but some writers store UTF-8.
StringBuffer textOf(png_text const& entry) {
  AsciiStringBuffer const bytes(entry.text);
  StringBuffer wide;
  // Bytes that convert as they stand are returned unchanged. Others are taken as Latin-1, whose
  // codes equal the first 256 of Unicode: byte 0xE9 becomes U+00E9.
  if (Orvi::convertText(bytes, wide, StringBuffer::Wide)) return bytes;
  std::wstring characters;
  // The cast keeps bytes from 0x80 on from turning negative where char is signed.
  for (char const* byte = entry.text; *byte; ++byte)
    characters += static_cast<unsigned char>(*byte);
  return StringBuffer::fromWide(characters);
}

PngText textProperty(png_text const& entry, StringBuffer const& defaultText) {
  StringBuffer const value = textOf(entry);
  auto const keyword = keywordOf(entry);
  PngText text(keyword.value_or(PngText::Title), defaultText, value.numDataBytes());
  text.setValue(value);
  // Has to follow setValue, which clears the file's keyword when the text changes. An entry with
  // an unknown keyword counts as a title, but can keep its own keyword this way.
  if (!keyword) text.setFileKeyword(entry.key);
  return text;
}

/// Those that are both listed and found by name.
void addPlainChunks(png_structp png, png_infop info, PngPropertySetIterator& set) {
  auto const has = [&](png_uint_32 chunk) {
    return png_get_valid(png, info, chunk) != 0;
  };
  if (has(PNG_INFO_tRNS) || (png_get_color_type(png, info) & PNG_COLOR_MASK_ALPHA) != 0)
    append(set, PngTransparency(png, info));
  if (has(PNG_INFO_gAMA)) append(set, PngGamma(png, info));
  png_uint_32 x = 0, y = 0;
  // A density of 0 has no meaning, so both numbers must be positive; the chunk's presence isn't
  // enough.
  if (png_get_pHYs(png, info, &x, &y, nullptr) && x > 0 && y > 0)
    append(set, PngDensity(png, info));
  if (has(PNG_INFO_bKGD)) append(set, PngBackground(png, info));
  if (has(PNG_INFO_sRGB)) append(set, PngSRGB(png, info));
  if (has(PNG_INFO_sCAL)) append(set, PngScale(png, info));
  if (has(PNG_INFO_oFFs)) append(set, PngPageOffset(png, info));
}

/// Those that are both listed and found by name, from the gamma on.
void createPlainChunks(int colorType, StringBuffer const& emptyText,
                       PngPropertySetIterator& set) {
  append(set, PngGamma());
  append(set, PngDensity());
  append(set, PngScale());
  append(set, PngPageOffset());
  for (int i = PngText::Title; i <= PngText::Comment; ++i)
    append(set, PngText(PngText::Keyword(i), emptyText, longestOfferedText));
  append(set, PngBackground());
  append(set, PngSRGB());
  if (colorType == PNG_COLOR_TYPE_GRAY) append(set, PngGraySignificantBits());
  append(set, PngInterlacing());
}

}  // namespace

unsigned int nameText(PngFormatCodec::PngIdentifier identifier) {
  return identifier >= 0 && identifier < std::ssize(nameTexts) ? nameTexts[identifier]
                                                               : 0;
}

bool getPropertyName(PngFormatCodec::PngIdentifier identifier, StringBuffer& name) {
  unsigned int const text = nameText(identifier);
  if (text != 0) name = CodecSupport::codecText(text);
  return text != 0;
}

bool getPropertyName(Property::PropertyIdentifier identifier, StringBuffer& name) {
  if (identifier == Property::DensityProperty)
    name = CodecSupport::codecText(DensityText);
  else if (identifier == Property::TransparencyProperty)
    name = CodecSupport::codecText(TransparencyText);
  else if (identifier == Property::ColorProperty)
    name = CodecSupport::codecText(BackgroundText);
  return false;
}

void addPngProperties(png_structp png, png_infop info, PngPropertySetIterator& set) {
  addPlainChunks(png, info, set);
  PngHeader const header(png, info);
  // Tests the colour bit, so grey with alpha counts as well; addNamedProperties goes by the data
  // model, which is RGB for such a file.
  bool const isGray = (header.colorType & PNG_COLOR_MASK_COLOR) == 0;
  if (isGray && (png_get_valid(png, info, PNG_INFO_sBIT) || header.bitDepth < 8))
    append(set, PngGraySignificantBits(png, info));
  if (header.isInterlaced) append(set, PngInterlacing(true));
  // Plain and compressed Latin-1 texts have the codes -1 and 0 in libpng; the international ones
  // start at 1 and are left out of the list.
  for (png_text const& entry : textsOf(png, info))
    if (entry.compression < PNG_ITXT_COMPRESSION_NONE)
      append(set, textProperty(entry, StringBuffer(L"")));
}

void addNamedProperties(png_structp png, png_infop info, PngPropertySetIterator& set) {
  addPlainChunks(png, info, set);
  if (png_get_valid(png, info, PNG_INFO_hIST)) append(set, PngHistogram());
  if (PngHeader(png, info).dataModel() == Orvi::DataModelAttributes::TypeRgbGray &&
      png_get_valid(png, info, PNG_INFO_sBIT))
    append(set, PngGraySignificantBits(png, info));
  auto const texts = textsOf(png, info);
  for (int i = PngText::Title; i <= PngText::Comment; ++i) {
    // A keyword may occur several times in a file, and the first entry wins. Entries with unknown
    // keywords give an empty optional, which equals none of those sought.
    auto const first =
        std::ranges::find(texts, std::optional(PngText::Keyword(i)), keywordOf);
    if (first != texts.end()) append(set, textProperty(*first, AsciiStringBuffer()));
  }
}

// The list has the compression where the set that is asked by name has the histogram.
void createPngProperties(int colorType, PngPropertySetIterator& set) {
  append(set, PngTransparency(colorType));
  append(set, PngCompression());
  createPlainChunks(colorType, AsciiStringBuffer(), set);
}

void createNamedProperties(int colorType, PngPropertySetIterator& set) {
  append(set, PngTransparency(colorType));
  append(set, PngHistogram());
  createPlainChunks(colorType, StringBuffer(L""), set);
}

}  // namespace PngLocal
