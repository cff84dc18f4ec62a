// Does an everyday job and writes the picture that it gives: look OUT.pam JOB ARGUMENT...
// The script `run` builds this, and lays the pictures beside those of another program.
//
// A new job is a function like `read`, and a line in the table `jobs`.

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <memory>
#include <numbers>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/image/Image.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbModel.h"
#include "core/transform/ImageView.h"
#include "core/transform/ResampleFilter.h"
#include "filters/adjust/ColorAdjustFilter.h"
#include "filters/adjust/LinearAdjuster.h"
#include "filters/convert/ConvertRgbToPaletted.h"
#include "filters/convert/RgbaTransparency.h"
#include "filters/gradient/LinearGradient.h"
#include "filters/neighborhood/ConvolveMatrix.h"
#include "filters/neighborhood/ErodeDilate.h"
#include "filters/neighborhood/MatrixFilter.h"
#include "filters/palette/MedianCutQuantize.h"

namespace {

using namespace Orvi;
using Rows = std::unique_ptr<RowProviderInterface>;

constexpr auto kernel = Resample::Mitchell;
constexpr RgbColor white(255, 255, 255);

/// An image that knows its size.
struct Picture {
  Picture(Rows rows)
      : size(rows->size()), image(rows.release(), DataModel::TileAutomatic) {}
  /// A white page.
  explicit Picture(Size size) : size(size) {
    RgbModel const model;
    ImagePixel pixel(model.pixelType());
    pixel.set(unsigned(white));
    image = Image(size, &model, pixel, DataModel::TileAutomatic);
  }
  Rows rows() const { return Rows(newScaleFilter(&image, size)); }

  Size size;
  Image image;
};

/// What follows the name of the job.
class Arguments {
 public:
  explicit Arguments(char** first) : next_(first) {}
  char const* text() {
    if (!*next_) throw std::runtime_error("an argument is missing");
    return *next_++;
  }
  double number() { return std::atof(text()); }
  FileReadDescriptor file() { return FileReadDescriptor(FileSpecifier::forPath(text())); }
  Rows rows() { return Rows(file().scaledRead(1, Resample::NearestNeighbor)); }

 private:
  char** next_;
};

/// The same shape with another width.
Size withWidth(Size size, double width) {
  return Size(int(width), int(std::lround(size.height * width / size.width)));
}

/// Draws a picture as map viewers do, in a part of the page. Its corner lies at `corner`,
/// and what it doesn't cover stays as it is.
void draw(Picture& page, Size part, Offset offset, Picture const& picture, double zoom,
          double angle, Point2d corner) {
  ImageView view(picture.image, part);
  view.scaleBy(zoom);
  view.rotateBy(angle);
  view.moveTo(Point2d(corner.x - offset.x, corner.y - offset.y));
  view.setFillColor(ImagePixel(DataModel::PixelRgb));
  if (auto* rows = view.getViewedImageData(kernel, false, ImageView::Interpolated))
    page.image.paste(rows, offset, true);
}

// ---- Jobs. In their arguments a file comes first, and a size is a width in pixels.

Picture read(Arguments& given) {
  FileReadDescriptor file = given.file();
  Size size;
  file.getOrientedSize(size);
  return Rows(file.scaledRead(given.number() / size.width, kernel));
}

Picture resize(Arguments& given) {
  Rows rows = given.rows();
  Size const size = withWidth(rows->size(), given.number());
  return Rows(
      newResampleFilter(rows.release(), size, kernel, false, true, true, nullptr));
}

/// Pixels are picked, so that bits stay bits.
Picture pick(Arguments& given) {
  Picture const picture(given.rows());
  return Rows(newScaleFilter(&picture.image, withWidth(picture.size, given.number())));
}

/// In a view, drawn in squares of so many pixels, or 0 for the whole.
Picture view(Arguments& given) {
  Picture const picture(given.rows());
  Picture page(withWidth(picture.size, given.number()));
  int const step = int(given.number());
  Size const part = step ? Size(step, step) : page.size;
  for (Offset at; at.y < page.size.height; at.y += part.height)
    for (at.x = 0; at.x < page.size.width; at.x += part.width)
      draw(page, part, at, picture, double(page.size.width) / picture.size.width, 0, {});
  return page;
}

/// Cut in four sheets, which are drawn side by side, turned by some degrees.
Picture sheets(Arguments& given) {
  Picture const whole(given.rows());
  double const angle = given.number() * std::numbers::pi / 180;
  Size const half(whole.size.width / 2, whole.size.height / 2);
  Picture page(whole.size);
  for (int i = 0; i < 4; ++i) {
    Offset const offset(i % 2 * half.width, i / 2 * half.height);
    Picture const sheet(Rows(newScaleFilter(&whole.image, half, offset, half)));
    Vector2d corner(offset.x - half.width, offset.y - half.height);
    corner.rotate(angle);
    draw(page, page.size, {}, sheet, 1, angle,
         Point2d(half.width + corner.x, half.height + corner.y));
  }
  return page;
}

/// Made smaller and laid on another picture.
Picture paste(Arguments& given) {
  Picture page(given.rows());
  page.image.paste(resize(given).rows().release(), Offset(20, 20), true);
  return page;
}

/// A scan whose white is clear, in a view over a map.
Picture overlay(Arguments& given) {
  Picture page(given.rows());
  Picture const scan(
      Rows(new OrviFilters::RgbaTransparency(given.rows().release(), 1, &white)));
  draw(page, page.size, {}, scan, given.number(), 0, {});
  return page;
}

template <InternalFilters::ConvolveMatrix::StockFilter id>
Picture convolve(Arguments& given) {
  InternalFilters::ConvolveMatrix const matrix(id);
  return Rows(new InternalFilters::MatrixFilter(given.rows().release(), &matrix));
}

Picture fewerColors(Arguments& given) {
  Picture const picture(given.rows());
  OrviFilters::MedianCutQuantize const quantizer(picture.rows().release(),
                                                 int(given.number()));
  std::vector<RgbColor> colors(256);
  quantizer.getColors(colors.data());
  Rows rows(new OrviFilters::ConvertRgbToPaletted(picture.rows().release(), colors.data(),
                                                  quantizer.numColors(), &quantizer));
  return rows;
}

/// A straight line from what black becomes to what white does.
Picture curve(Arguments& given) {
  Rows rows = given.rows();
  double const black = given.number();
  Point2d const points[] = {Point2d(0.0, black), Point2d(255.0, given.number())};
  InternalFilters::LinearAdjuster adjuster;
  adjuster.setPoints(2, points);
  return Rows(new OrviFilters::ColorAdjustFilter(rows.release(), adjuster));
}

/// By hue, saturation and value, from white to blue.
Picture gradient(Arguments& given) {
  RgbModel const model;
  RgbColor const colors[] = {white, {0, 0, 255}};
  int const width = int(given.number());
  using OrviFilters::LinearGradient;
  return Rows(new LinearGradient(Size(width, width / 4), &model, Offset(0, 0),
                                 Offset(width - 1, 0), LinearGradient::HsvUpward, 2,
                                 colors));
}

/// Removes specks.
Picture open(Arguments& given) {
  using InternalFilters::ErodeDilate;
  return Rows(
      ErodeDilate::newFilter(given.rows().release(), ErodeDilate::Opening, 255, 1));
}

struct Job {
  char const* name;
  Picture (*run)(Arguments&);
};

constexpr Job jobs[] = {
    {"read", read},
    {"resize", resize},
    {"pick", pick},
    {"view", view},
    {"sheets", sheets},
    {"paste", paste},
    {"overlay", overlay},
    {"sharpen", convolve<InternalFilters::ConvolveMatrix::SharpenCross>},
    {"smooth", convolve<InternalFilters::ConvolveMatrix::Average>},
    {"colors", fewerColors},
    {"curve", curve},
    {"gradient", gradient},
    {"open", open},
};

void write(Rows rows, char const* path) {
  rows.reset(RgbModel::convertToRgba(rows.release()));
  std::FILE* const file = std::fopen(path, "wb");
  if (!file) throw std::runtime_error("can't be written");
  Size const size = rows->size();
  std::fprintf(
      file, "P7\nWIDTH %d\nHEIGHT %d\nDEPTH 4\nMAXVAL 255\nTUPLTYPE RGB_ALPHA\nENDHDR\n",
      size.width, size.height);
  DataBuffer row(rows->bytesPerRow());
  while (rows->rowsRemaining() > 0) {
    rows->getNextRow(row);
    std::fwrite(row.dataPtr(), 4, size.width, file);
  }
  std::fclose(file);
}

}  // namespace

int main(int, char** words) {
  Arguments given(words + 1);
  std::string const path = given.text(), name = given.text();
  std::string trouble = "no job " + name;
  try {
    for (Job const& job : jobs)
      if (job.name == name) {
        write(job.run(given).rows(), path.c_str());
        return EXIT_SUCCESS;
      }
  } catch (ORVIException* thrown) {
    trouble = thrown->getMessage().toUtf8();
    delete thrown;
  } catch (std::exception const& thrown) {
    trouble = thrown.what();
  }
  std::fprintf(stderr, "%s: %s\n", path.c_str(), trouble.c_str());
  return EXIT_FAILURE;
}
