/*
 * Gives the BMP codec its English texts: three file extensions under plain numbers, and names and
 * descriptions under the identifiers that BmpFormatCodec declares.
 */
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/common/text/TextTable.h"

namespace {

constexpr TextTable::Text texts[] = {
    {101, "bmp"},
    {102, "dib"},
    {103, "rle"},
    {BmpFormatCodec::NameText, "BMP"},
    {BmpFormatCodec::DescriptionText, "Windows bitmap"},
    {BmpFormatCodec::DensityText, "Density"},
    {BmpFormatCodec::ChannelOrderText, "Channel order"},
    {BmpFormatCodec::ChannelOrderDescriptionText, "Which colour comes first in a pixel"},
};
TextTable const english("en", texts);

}  // namespace
