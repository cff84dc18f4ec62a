/*
 * Supplies the English strings for the codec's text keys, from a constant array given to a static
 * table under the language code "en".
 */
#include "formats/common/text/TextTable.h"
#include "formats/DDS/DDSFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {DDSFormatCodec::ExtensionText, "dds"},
    {DDSFormatCodec::NameText, "DDS"},
    {DDSFormatCodec::DescriptionText, "DirectDraw Surface texture"},
    {DDSFormatCodec::CopyrightText, ""},
    {DDSFormatCodec::ChannelOrderText, "Channel order"},
    {DDSFormatCodec::ChannelOrderDescriptionText, "Which colour comes first in a pixel"},
};
TextTable const english("en", texts);

}  // namespace
