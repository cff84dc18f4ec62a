/*
 * Pairs the numbers 6100 to 6121 with the English texts of the IG4 format and hands them to a
 * static `TextTable` under the language "en". From 6104 on, an even number holds a name and the
 * odd number after it the description of the same thing.
 */
#include "formats/common/text/TextTable.h"

namespace {

constexpr TextTable::Text texts[] = {
    {6100, "IG4"},
    {6101, "Drawing in Group 4 strips"},
    {6102, ""},
    {6103, "ig4"},
    {6104, "Correlation"},
    {6105, "Where the drawing lies"},
    {6106, "Foreground colour"},
    {6107, "Index of the colour in which the lines are shown"},
    {6108, "Raster edits"},
    {6109, "Shapes to be applied to the raster"},
    {6110, "Rectangle edit"},
    {6111, "A rectangle to be applied to the raster"},
    {6112, "Polygon edit"},
    {6113, "A polygon to be applied to the raster"},
    {6114, "Circle edit"},
    {6115, "A circle to be applied to the raster"},
    {6116, "Donut edit"},
    {6117, "A ring to be applied to the raster"},
    {6118, "Arc edit"},
    {6119, "A part of a ring to be applied to the raster"},
    {6120, "Density"},
    {6121, "Pixels per inch"},
};
TextTable const english("en", texts);

}  // namespace
