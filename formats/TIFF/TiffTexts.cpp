/*
 * Builds the English text table from tiffTexts during static initialization.
 */
#include "formats/TIFF/TiffTexts.h"

namespace {

TextTable const english("en", tiffTexts);

}  // namespace
