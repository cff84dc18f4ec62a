/*
 * Holds the PCX codec's English texts, keyed by the codec's own identifiers, in a table object
 * that is constructed with the program's statics.
 */
#include "formats/common/text/TextTable.h"
#include "formats/PCX/PcxFormatCodec.h"

namespace {

constexpr TextTable::Text texts[] = {
    {PcxFormatCodec::ExtensionText, "pcx"},
    {PcxFormatCodec::NameText, "PCX"},
    {PcxFormatCodec::DescriptionText, "PCX paint file"},
    {PcxFormatCodec::DensityText, "Density"},
    {PcxFormatCodec::DensityDescriptionText, "Whole dots per inch"},
};
TextTable const english("en", texts);

}  // namespace
