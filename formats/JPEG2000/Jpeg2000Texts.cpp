/*
 * Supplies the English texts for the numbers used by the codec's facts and properties.
 */
#include "formats/common/text/TextTable.h"
#include "formats/JPEG2000/Jpeg2000FormatCodec.h"

namespace {

using Codec = Jpeg2000FormatCodec;

// The compression texts are found by arithmetic, not by name: Low is 3, so its name is 17121 + 6 =
// 17127 and its description 17128. Pairs therefore have to stay together and follow the order of
// the Compression enum, and a new type needs both texts.
constexpr TextTable::Text texts[] = {
    {Codec::NameText, "JPEG 2000"},
    {Codec::DescriptionText, "JPEG 2000 image"},
    {17102, "jp2"},
    {17103, "j2k"},
    {Codec::NoticeText,
     "Uses OpenJPEG, copyright its authors, under the 2-clause BSD licence"},
    {Codec::CorrelationText, "JPEG 2000 correlation"},
    {Codec::CorrelationDescriptionText,
     "The place on the map that the file itself holds"},
    {Codec::CompressionText, "Compression"},
    {Codec::CompressionDescriptionText,
     "How much of the picture is given up for a smaller file"},
    {Codec::UnknownDatumText, "Unknown datum"},
    {Codec::UnknownProjectionText, "Unknown projection"},
    {Codec::DatumText, "Datum"},
    {Codec::ProjectionText, "Projection"},
    {17121, "Lossless"},
    {17122, "Every pixel stays as it is"},
    {17123, "High quality"},
    {17124, "A quarter of the pixels' bytes"},
    {17125, "Medium quality"},
    {17126, "A tenth of the pixels' bytes"},
    {17127, "Low quality"},
    {17128, "A twenty-fifth of the pixels' bytes"},
};
TextTable const english("en", texts);

}  // namespace
