#include "formats/common/text/TextTable.h"
#include "formats/HDR/HDRFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {HDRFormatCodec::ExtensionText, "hdr"},
    {HDRFormatCodec::SecondExtensionText, "pic"},
    {HDRFormatCodec::NameText, "HDR"},
    {HDRFormatCodec::DescriptionText, "Radiance picture"},
    {HDRFormatCodec::CopyrightText, ""},
    {HDRFormatCodec::ChannelOrderText, "Channel order"},
    {HDRFormatCodec::ChannelOrderDescriptionText, "Which colour comes first in a pixel"},
};
TextTable const english("en", texts);

}  // namespace
