/*
 * Supplies the codec's English texts, each under the number by which it is asked for; the table is
 * built from constants when the program starts.
 */
#include "formats/common/text/TextTable.h"
#include "formats/SPOT/DidorezFormatCodec.h"

namespace {

using Codec = DidorezFormatCodec;

// A property has its name at its own number and the explanation at the next, so both must stay
// free of other texts.
constexpr TextTable::Text texts[] = {
    {Codec::NameText, "Didorez"},
    {Codec::DescriptionText, "Band-interleaved raster with a header file"},
    {Codec::NoticeText, ""},
    {4103, "bil"},
    {Codec::CorrelationText, "Correlation"},
    {Codec::CorrelationText + 1, "Where the image lies on the map"},
    {Codec::TableLookupText, "Lookup table"},
    {Codec::TableLookupText + 1, "The brightness that each value of the band stands for"},
    {Codec::PlanarMappingText, "Band plane"},
    {Codec::PlanarMappingText + 1, "The place of the band among those of the image"},
    {Codec::SampleFormatText, "Sample format"},
    {Codec::SampleFormatText + 1, "The kind of number in a sample"},
    {4112, "bip"},
    {4113, "bsq"},
};
TextTable const english("en", texts);

}  // namespace
