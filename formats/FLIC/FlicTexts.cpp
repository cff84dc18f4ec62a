/*
 * Pairs each text id of the codec with its English wording; the ids must match those in the
 * codec's enum.
 */
#include "formats/common/text/TextTable.h"
#include "formats/FLIC/FlicFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {FlicFormatCodec::NameText, "FLIC"},
    {FlicFormatCodec::DescriptionText, "FLI or FLC animation"},
    {FlicFormatCodec::NoticeText, ""},
    {FlicFormatCodec::FlcExtensionText, "flc"},
    {FlicFormatCodec::FliExtensionText, "fli"},
};
TextTable const english("en", texts);

}  // namespace
