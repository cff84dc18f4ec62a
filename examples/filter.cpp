// Makes a picture ready for a black-and-white printer: filter IN OUT
//
// How a host chains filters. Each takes over the rows it is built on, so whoever holds
// the last one owns them all. No row moves until the file is written.

#include <cstdio>
#include <cstdlib>

#include "core/pipeline/Filtered.h"
#include "examples/support/Host.h"
#include "examples/support/Paper.h"
#include "examples/support/Pixels.h"
#include "filters/adjust/ColorAdjustFilter.h"
#include "filters/adjust/GammaAdjuster.h"
#include "filters/convert/ConvertToGray.h"
#include "filters/dither/DiffuseGrayToBitonal.h"
#include "filters/neighborhood/ConvolveMatrix.h"
#include "filters/neighborhood/MatrixFilter.h"

using namespace OrviFilters;
using namespace InternalFilters;

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "Usage: filter IN OUT\n");
    return EXIT_FAILURE;
  }
  return host::run([&] {
    Orvi::FileReadDescriptor file = host::open(arguments[1]);
    // Paper is white. What lies hidden in clear pixels would be printed else.
    host::Rows rows = host::withTransparency(host::upright(file), file);
    if (!host::isLight(file)) rows = host::onPaper(std::move(rows));

    // Rows without colours are refused and stay ours: `filtered` sees to that. The later
    // filters all accept grey.
    rows = Orvi::filtered(rows, [](auto* given) { return new ConvertToGray(given); });

    // Adjusters and matrices stay ours too; the filters take copies.
    GammaAdjuster lighter;  // since dots of ink spread
    lighter.setGamma(1.4);
    rows.reset(new ColorAdjustFilter(rows.release(), lighter));
    ConvolveMatrix const sharpen(ConvolveMatrix::SharpenCross);
    rows.reset(new MatrixFilter(rows.release(), &sharpen));
    rows.reset(new DiffuseGrayToBitonal(rows.release()));

    // Writing pulls the rows through the chain, and deletes it.
    host::write(std::move(rows), arguments[2], &file);
  });
}
