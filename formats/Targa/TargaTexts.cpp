/*
 * Ties the codec's text numbers to English wording. Nothing here is called by name: the static
 * object `english` takes in the table when it is constructed.
 */
#include "formats/common/text/TextTable.h"
#include "formats/Targa/TargaFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {TargaFormatCodec::NameText, "Targa"},
    {TargaFormatCodec::DescriptionText, "Targa image"},
    {TargaFormatCodec::NoticeText, ""},
    {TargaFormatCodec::ExtensionText, "tga"},
    {TargaFormatCodec::TransparencyText, "Transparency"},
    {TargaFormatCodec::TransparencyDescriptionText, "The pixels have an alpha channel"},
};
TextTable const english("en", texts);

}  // namespace
