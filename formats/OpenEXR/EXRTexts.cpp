/*
 * Supplies the English texts of the OpenEXR codec, keyed by identifiers from EXRFormatCodec;
 * nothing below uses the static table again, so its constructor does the work.
 */
#include "formats/common/text/TextTable.h"
#include "formats/OpenEXR/EXRFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {EXRFormatCodec::ExtensionText, "exr"},
    {EXRFormatCodec::NameText, "OpenEXR"},
    {EXRFormatCodec::DescriptionText, "OpenEXR picture"},
    {EXRFormatCodec::CopyrightText,
     "OpenEXR is copyright of the contributors to its project"},
    {EXRFormatCodec::ChannelOrderText, "Channel order"},
    {EXRFormatCodec::ChannelOrderDescriptionText, "Which colour comes first in a pixel"},
};
TextTable const english("en", texts);

}  // namespace
