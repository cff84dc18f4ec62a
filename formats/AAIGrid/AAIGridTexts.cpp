/*
 * Pairs the numbers 21100 to 21112 with the English texts of the ASCII grid format; nothing
 * outside can name the table, so it takes effect through its constructor alone.
 */
#include "formats/common/text/TextTable.h"

namespace {

constexpr TextTable::Text texts[] = {
    {21100, "asc"},
    {21101, "ascii"},
    {21102, "ASCII grid"},
    {21103, "Grid of heights or other values, written as text"},
    {21104, "Geo-referencing"},
    {21105, "Where the grid lies on the map"},
    {21106, "Sample format"},
    {21107, "Whether cells are whole or floating-point numbers"},
    {21108, "Transparency"},
    {21109, "Cells without data are transparent"},
    {21110, ""},
    {21111, "No-data value"},
    {21112, "The value of cells without data"},
};
TextTable const english("en", texts);

}  // namespace
