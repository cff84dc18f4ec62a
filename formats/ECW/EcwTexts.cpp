/*
 * Holds the English texts of the ECW codec, such as its name, file extension, licence notice and
 * correlation description, each under its identifier from EcwFormatCodec.
 */
#include "formats/common/text/TextTable.h"
#include "formats/ECW/EcwFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {EcwFormatCodec::NameText, "ECW"},
    {EcwFormatCodec::DescriptionText, "ECW wavelet image"},
    {EcwFormatCodec::ExtensionText, "ecw"},
    {EcwFormatCodec::NoticeText,
     "Needs the library libecwj2, which has a licence of its own"},
    {EcwFormatCodec::CorrelationText, "ECW correlation"},
    {EcwFormatCodec::CorrelationDescriptionText,
     "The place on the map that the file itself holds"},
};
TextTable const english("en", texts);

}  // namespace
