/*
 * Supplies the English texts of the CALS codec, each under its number, through a TextTable with
 * static lifetime.
 */
#include "formats/CALS/CalsFormatCodec.h"
#include "formats/common/text/TextTable.h"

namespace {

using Codec = CalsFormatCodec;

constexpr TextTable::Text texts[] = {
    {1100, "cal"},
    {1101, "mil"},
    {1102, "rst"},
    {1103, "cg4"},
    {1104, "gp4"},
    {1118, "cals"},
    {Codec::NameText, "CALS"},
    {Codec::DescriptionText, "CALS raster, type 1"},
    {Codec::CopyrightText, ""},
    {Codec::CompatibilityText, "Compatibility"},
    {Codec::CompatibilityDescriptionText, "Whether the file is meant for older readers"},
    {Codec::SourceDocumentText, "Identifier of the source document"},
    {Codec::DestinationDocumentText, "Identifier of the destination document"},
    {Codec::TextFileText, "Identifier of the text file"},
    {Codec::FigureText, "Identifier of the figure"},
    {Codec::SourceGraphicsText, "Name of the source graphics file"},
    {Codec::DocumentClassText, "Security label of the document"},
    {Codec::NotesText, "Notes"},
    {Codec::DensityText, "Density"},
    {Codec::DensityDescriptionText, "Pixels per inch"},
};
// Nothing in here uses the object by name; constructing it is what passes the texts on. They have
// static lifetime too, so they last as long as the table.
TextTable const english("en", texts);

}  // namespace
