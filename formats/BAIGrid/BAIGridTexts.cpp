/*
 * Supplies the English wording for the text numbers that the properties of a coverage are built
 * with.
 */
#include "formats/common/text/TextTable.h"

namespace {

// From 22103 on a name is mostly followed by its description. BAIGridStatistic relies on this for
// 22110 to 22117, so these pairs must stay together.
constexpr TextTable::Text texts[] = {
    {22100, "adf"},
    {22101, "Binary grid"},
    {22102, "Coverage of heights or other values, a folder of files"},
    {22103, "Geo-referencing"},
    {22104, "Where the coverage lies on the map"},
    {22105, "Sample format"},
    {22106, "Whether cells are whole or floating-point numbers"},
    {22107, "Transparency"},
    {22108, "Cells without data are transparent"},
    {22109, ""},
    {22110, "Minimum"},
    {22111, "The lowest value of a cell"},
    {22112, "Maximum"},
    {22113, "The highest value of a cell"},
    {22114, "Mean"},
    {22115, "The mean value of the cells"},
    {22116, "Standard deviation"},
    {22117, "The spread of the values of the cells"},
    {22118, "No-data value"},
    {22119, "The value of cells without data"},
    {22120, "Discrete"},
    {22121, "Whether the values stand for classes"},
    {22122, "Classes"},
    {22123, "What each value stands for"},
};
TextTable const english("en", texts);

}  // namespace
