// Single tasks of an image host, to be timed as whole programs; see compare.
//
//   work region IN OUT WIDTHxHEIGHT COLUMN ROW
//   work overview IN OUT FACTOR
//   work reduce IN OUT FACTOR [cubic]
//   work drag IN
//   work turn IN OUT DEGREES
//   work list FILE...
//   work rows IN
//   work blur|dither|palette IN OUT
//   work median IN OUT SIDE

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <numbers>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/file/FileReadDescriptor.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/transform/ResampleFilter.h"
#include "core/transform/RotateFilter.h"
#include "core/transform/Shear.h"
#include "examples/support/Host.h"
#include "filters/dither/DiffuseGrayToBitonal.h"
#include "filters/dither/DiffuseRgbToPalette.h"
#include "filters/neighborhood/ConvolveMatrix.h"
#include "filters/neighborhood/MatrixFilter.h"
#include "filters/palette/MedianCutQuantize.h"

namespace {

using Arguments = std::vector<std::string>;
using host::Rows;

// The arguments start behind the task's name, so values[0] is IN. at throws when one is missing;
// once at(4) has passed, the plain indices below are in range.
void region(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  Orvi::Image const image(file, Orvi::DataModel::Tile256);
  Orvi::Offset const offset(std::stoi(values.at(3)), std::stoi(values.at(4)));
  host::write(Rows(Orvi::Internal::getRep(&image)->read(host::sizeFrom(values[2].c_str()),
                                                        offset)),
              values[1], nullptr);
}

/// Of an image that chooses its tiles itself, as most hosts make them.
void overview(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  Orvi::Image const image(file, Orvi::DataModel::TileAutomatic);
  Orvi::Size const size = Orvi::Internal::getRep(&image)->size();
  // The size is divided in whole numbers: 1000 by 3 gives 333. The factor must not be 0, and one
  // above the width or height would ask for an empty picture.
  int const factor = std::stoi(values.at(2));
  host::write(Rows(Orvi::newScaleFilter(
                  &image, Orvi::Size(size.width / factor, size.height / factor))),
              values[1], nullptr);
}

void reduce(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  // Any fourth argument selects Cubic, whatever it says.
  auto const filter =
      values.size() > 3 ? Orvi::Resample::Cubic : Orvi::Resample::NearestNeighbor;
  // Unlike overview, this scales while reading the file, without an Image, and takes fractions: a
  // factor of 2.5 gives a scale of 0.4.
  host::write(Rows(file.scaledRead(1 / std::stod(values.at(2)), filter)), values[1],
              nullptr);
}

// Pulls the rows through one buffer and drops them, so a task can be timed without the cost of
// writing a file.
void readAll(Rows const& rows) {
  Orvi::DataBuffer row(rows->bytesPerRow());
  while (rows->rowsRemaining() > 0) rows->getNextRow(row);
}

/// As viewers draw a map while it is dragged; drag-with-gdal does the same.
void drag(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  Orvi::Image const image(file, Orvi::DataModel::TileAutomatic);
  Orvi::Size const view(900, 700);
  // Draws 3 * 30 = 90 views from one image, so later views can gain from tiles that earlier ones
  // left in memory.
  for (int const factor : {1, 3, 10})
    for (int step = 0; step < 30; ++step) {
      // In image pixels, so that each step is 3 pixels on the screen at any factor: at factor 10 a
      // step is 30, and the last view starts at 870.
      int const place = 3 * factor * step;
      readAll(Rows(Orvi::newResampleFilter(
          &image, Orvi::Size(factor * view.width, factor * view.height),
          Orvi::Offset(place, place), Orvi::Resample::Triangle, true, false, view)));
    }
}

void turn(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  double const degrees = std::stod(values.at(2));
  // Read at full size. The raw pointer goes straight into the rotation, which takes its angle in
  // radians: 90 degrees become about 1.571.
  Orvi::RowProviderInterface* const rows = file.scaledRead(1, Orvi::Resample::Cubic);
  host::write(Rows(Orvi::newRotateFilter(rows, degrees * std::numbers::pi / 180,
                                         Orvi::ImagePixel(Orvi::DataModel::PixelRgb),
                                         Orvi::Shear::Interpolated, false, true)),
              values[1], nullptr);
}

void list(Arguments const& values) {
  for (std::string const& path : values) {
    Orvi::FileReadDescriptor const file(host::specifier(path));
    Orvi::Size size;
    file.getOrientedSize(size);
    std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const properties(
        file.newPropertySetIterator());
    // The iterator may be null, which is shown as 0 properties.
    std::printf("%s %dx%d, %d properties\n", path.c_str(), size.width, size.height,
                properties ? properties->numProperties() : 0);
  }
}

void readRows(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  readAll(Rows(file.read()));
}

/// Writes what `filter` makes of the rows of IN to OUT.
template <typename Filter>
void filterFile(Arguments const& values, Filter filter) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  // The callback gets the raw row source and returns a new filter built on it.
  Rows rows(filter(file.scaledRead(1, Orvi::Resample::NearestNeighbor)));
  // Checked before write is called, so that a refused pixel format ends the task without starting
  // on OUT.
  if (!rows->isValid()) throw std::runtime_error("The filter doesn't take such pixels");
  host::write(std::move(rows), values.at(1), nullptr);
}

// The filter gets the address of matrix, so the matrix must live until the last row is written.
// filterFile writes before it returns, which makes even the temporary in blur last long enough.
void convolve(Arguments const& values, InternalFilters::ConvolveMatrix const& matrix) {
  filterFile(values, [&](auto* rows) {
    return new InternalFilters::MatrixFilter(rows, &matrix);
  });
}

void blur(Arguments const& values) {
  convolve(values,
           InternalFilters::ConvolveMatrix(InternalFilters::ConvolveMatrix::Gaussian));
}

void median(Arguments const& values) {
  InternalFilters::ConvolveMatrix matrix(InternalFilters::ConvolveMatrix::Median);
  int const side = std::stoi(values.at(2));
  // One argument serves as width and height, so the neighbourhood is square.
  matrix.setMedianDimensions(side, side);
  convolve(values, matrix);
}

void dither(Arguments const& values) {
  filterFile(values,
             [](auto* rows) { return new OrviFilters::DiffuseGrayToBitonal(rows); });
}

void palette(Arguments const& values) {
  Orvi::FileReadDescriptor file(host::specifier(values.at(0)));
  // Goes through the file twice: this first pass finds up to 256 colours, and filterFile then
  // opens the file again to map its pixels to them. The rows of the first pass are used up and
  // can't serve both.
  OrviFilters::MedianCutQuantize const quantizer(
      file.scaledRead(1, Orvi::Resample::NearestNeighbor), 256);
  Orvi::RgbColor colors[256];
  quantizer.getColors(colors);
  // Captures by reference: colors and quantizer outlive the call, in which all rows are written.
  filterFile(values, [&](auto* rows) {
    return new OrviFilters::DiffuseRgbToPalette(rows, colors, quantizer.numColors(),
                                                nullptr);
  });
}

struct Task {
  char const* name;
  void (*run)(Arguments const& values);
};
// Maps the words of the command line to functions; "rows" runs readRows. A new task also needs its
// name in the usage text in main, which is kept by hand.
constexpr Task tasks[] = {{"region", region}, {"overview", overview}, {"reduce", reduce},
                          {"drag", drag},     {"turn", turn},         {"list", list},
                          {"rows", readRows}, {"blur", blur},         {"median", median},
                          {"dither", dither}, {"palette", palette}};

}  // namespace

int main(int count, char** arguments) {
  return host::run([&] {
    // Set before a task runs, so that it holds for every image the task makes.
    host::session().setTileMemoryLimit(64 * 1024);
    // The count is tested before arguments[1] is read, and a task needs at least one argument of
    // its own. With "work rows a.tif" count is 3 and the task gets just the file name. The
    // std::string makes == compare the text instead of two addresses.
    for (Task const& task : tasks)
      if (count > 2 && task.name == std::string(arguments[1]))
        return task.run(Arguments(arguments + 2, arguments + count));
    // Reached when no name matches or too few arguments are given, since a task that ran has
    // already returned.
    throw std::runtime_error(
        "Usage: work "
        "region|overview|reduce|drag|turn|list|rows|blur|median|dither|palette "
        "FILE...");
  });
}
