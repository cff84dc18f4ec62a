// Draws a picture and writes it: draw OUT [WIDTHxHEIGHT]
//
// How a host makes an image, fills its pixels and saves it.

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <vector>

#include "core/image/Image.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbModel.h"
#include "core/transform/ResampleFilter.h"
#include "examples/support/Host.h"

namespace {

/// Sky over hills, and a sun.
Orvi::RgbColor colorAt(double x, double y) {
  // Both coordinates are fractions of the image, with y downwards. The sun's radius is 0.1,
  // compared as a square, so at 640 by 480 it reaches 64 pixels sideways and 48 up and down.
  double const toSunX = x - 0.75, toSunY = y - 0.25;
  if (toSunX * toSunX + toSunY * toSunY < 0.01) return {255, 220, 120};
  double const hill = 0.6 + 0.3 * (x - 0.4) * (x - 0.4);
  // Stays below 120 as y is below 1, so the sums further down fit a byte: at most 90 + 119 = 209.
  auto const shade = static_cast<unsigned char>(120 * y);
  if (y > hill) return {60, static_cast<unsigned char>(170 - shade / 2), 70};
  return {static_cast<unsigned char>(90 + shade),
          static_cast<unsigned char>(150 + shade / 2), 235};
}

void draw(std::string const& path, Orvi::Size size) {
  // Declared before the image, which gets its address, and so outlives it.
  Orvi::RgbModel const model;
  Orvi::Image image(size, &model, Orvi::ImagePixel(model.pixelType()),
                    model.defaultTileSize());
  std::unique_ptr<Orvi::ImageContext> pixels(
      image.createContext(Orvi::ImageContext::ReadWrite, 1));
  std::vector<Orvi::RgbColor> row(size.width);
  for (int y = 0; y < size.height; ++y) {
    // Half a pixel is added to take the colour at the pixel's centre.
    for (int x = 0; x < size.width; ++x)
      row[x] = colorAt((x + 0.5) / size.width, (y + 0.5) / size.height);
    pixels->putRow(y, 0, size.width, row.data());
  }
  // The pixels are flushed and the context is given up before the filter reads the image.
  pixels->flush();
  pixels.reset();

  host::write(host::Rows(Orvi::newScaleFilter(&image, size)), path, nullptr);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2 && count != 3) {
    std::fprintf(stderr, "Usage: draw OUT [WIDTHxHEIGHT]\n");
    return EXIT_FAILURE;
  }
  return host::run([&] {
    Orvi::Size const size =
        count == 3 ? host::sizeFrom(arguments[2]) : Orvi::Size(640, 480);
    host::onFile(arguments[1], "too large to be drawn",
                 [&] { draw(arguments[1], size); });
  });
}
