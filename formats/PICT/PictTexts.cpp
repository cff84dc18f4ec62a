/*
 * Holds the English texts of the PICT format, keyed by the codec's text numbers, in a table built
 * at program start.
 */
#include "formats/common/text/TextTable.h"
#include "formats/PICT/PictFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {PictFormatCodec::NameText, "PICT"},
    {PictFormatCodec::DescriptionText, "QuickDraw picture"},
    {PictFormatCodec::NoticeText, ""},
    {PictFormatCodec::ShortExtensionText, "pct"},
    {PictFormatCodec::LongExtensionText, "pict"},
};
TextTable const english("en", texts);

}  // namespace
