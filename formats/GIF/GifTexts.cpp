/*
 * Pairs the GIF codec's text identifiers with their English words in one table marked "en"; the
 * notice text is empty.
 */
#include "formats/common/text/TextTable.h"
#include "formats/GIF/GifFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {GifFormatCodec::NameText, "GIF"},
    {GifFormatCodec::DescriptionText, "Graphics Interchange Format"},
    {GifFormatCodec::NoticeText, ""},
    {GifFormatCodec::ExtensionText, "gif"},
    {GifFormatCodec::TransparencyText, "Transparency"},
    {GifFormatCodec::TransparencyDescriptionText, "The colour that is transparent"},
};
TextTable const english("en", texts);

}  // namespace
