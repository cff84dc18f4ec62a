/*
 * Pairs the codec's text identifiers with their English wording and hands the pairs to a constant
 * table under the language tag "en".
 */
#include "formats/common/text/TextTable.h"
#include "formats/JFIF/JfifFormatCodec.h"

namespace {

using Codec = JfifFormatCodec;

// An identifier plus 1 holds the explanation of the name before it: DensityText is "Density",
// DensityText + 1 is "Pixels per length".
constexpr TextTable::Text texts[] = {
    {Codec::NameText, "JPEG"},
    {Codec::DescriptionText, "JPEG File Interchange Format"},
    {Codec::NoticeText,
     "This software is based in part on the work of the Independent JPEG Group."},
    {Codec::ExtensionText, "jpg"},
    {Codec::LongExtensionText, "jpeg"},
    {Codec::DensityText, "Density"},
    {Codec::DensityText + 1, "Pixels per length"},
    {Codec::CommentText, "Comment"},
    {Codec::CommentText + 1, "A remark stored with the image"},
    {Codec::ProgressiveText, "Progressive"},
    {Codec::ProgressiveText + 1, "Whether a coarse picture comes first"},
    {Codec::QualityText, "Quality"},
    {Codec::QualityText + 1, "From 0, the smallest file, to 100, the best picture"},
};
TextTable const english("en", texts);

}  // namespace
