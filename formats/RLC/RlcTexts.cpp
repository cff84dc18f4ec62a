/*
 * Holds the English texts of the run-length codec, found by number.
 */
#include "formats/common/text/TextTable.h"

namespace {

// From 12104 on, each even number is a name and the next its description. `RlcProperty::nameText`
// computes these numbers and the codec's facts name the first four, so neither can be renumbered
// alone.
constexpr TextTable::Text texts[] = {
    {12100, "RLC"},
    {12101, "Run-length coded drawing"},
    {12102, ""},
    {12103, "rlc"},
    {12104, "Correlation"},
    {12105, "Where the drawing lies"},
    {12106, "Image reference"},
    {12107, "Name of the referenced file"},
    {12108, "Foreground colour"},
    {12109, "Index of the colour in which the lines are shown"},
    {12110, "Raster edits"},
    {12111, "Shapes to be applied to the raster"},
    {12112, "Rectangle edit"},
    {12113, "A rectangle to be applied to the raster"},
    {12114, "Polygon edit"},
    {12115, "A polygon to be applied to the raster"},
    {12116, "Circle edit"},
    {12117, "A circle to be applied to the raster"},
    {12118, "Donut edit"},
    {12119, "A ring to be applied to the raster"},
    {12120, "Arc edit"},
    {12121, "A part of a ring to be applied to the raster"},
    {12122, "Density"},
    {12123, "Pixels per inch"},
};
TextTable const english("en", texts);

}  // namespace
