/*
 * Holds the English names and description of the PSD format, as a table keyed by PsdFormatCodec's
 * text ids.
 */
#include "formats/common/text/TextTable.h"
#include "formats/PSD/PsdFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {PsdFormatCodec::ExtensionText, "psd"},
    {PsdFormatCodec::NameText, "PSD"},
    {PsdFormatCodec::DescriptionText, "Layered PSD document"},
    {PsdFormatCodec::CopyrightText, ""},
};
TextTable const english("en", texts);

}  // namespace
