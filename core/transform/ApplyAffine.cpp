/*
 * Renders an image through an affine mapping into a new image and hands that out as rows.
 * applyAffine sets up a matrix that leads from output pixels back to image pixels; Painter then
 * walks the output tile by tile, and Mapping tells it for each pixel which image pixel to fetch or
 * that the outside colour belongs there. Pixels are copied as they are when the model stays, or
 * brought to 8-bit RGBA one by one. The finished image goes to a row provider, whose rows may
 * still be converted from a client's colour model.
 */
#include "core/transform/ApplyAffine.h"

#include <Imath/half.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <memory>

#include "core/base/Matrix2d.h"
#include "core/image/Image.h"
#include "core/image/ImageContext.h"
#include "core/image/Internal.h"
#include "core/image/StaticImage.h"
#include "core/model/ColorModelInterface.h"
#include "core/model/ColorTable.h"
#include "core/model/KnownModel.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbModel.h"
#include "core/transform/DeadmanImageRowProvider.h"
#include "core/transform/FillColor.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Floats = PixelRows::Samples<float>;

/// Which image pixel an output pixel shows.
class Mapping {
 public:
  // The margin is the length of an output pixel's step measured in image pixels, at most 1.
  // Magnified four times, m[0] is 0.25 and the margin too; shrunk to half, m[0] is 2 and the
  // margin stays 1.
  Mapping(Matrix2d const& toImage, BoundingBox const& region)
      : matrix_(toImage),
        region_(region),
        // The first row and column reach a little further, so that neighbours leave no
        // gap. It must not show where images are magnified.
        margin_(std::min(1.0, std::hypot(toImage.m[0], toImage.m[1])),
                std::min(1.0, std::hypot(toImage.m[3], toImage.m[4]))) {}

  /// Calls `inside(i, column, row)` or `outside(i)` for each of `count` pixels.
  template <typename Inside, typename Outside>
  void forEachPixel(int x, int y, int count, Inside inside, Outside outside) const {
    // An output pixel is judged by its centre, hence the 0.5. Each position is computed afresh
    // from i, so rounding errors don't add up along a row. A hit in the margin is pulled onto the
    // region's first pixel: with a minimum of 5, u = 4.6 gives 4 and then 5. At the other end u
    // stays below maximum + 1, so cutting off the fraction can't pass the maximum.
    double const* const m = matrix_.m;
    double const left = region_.minimum.x - margin_.x, right = region_.maximum.x + 1.0;
    double const top = region_.minimum.y - margin_.y, bottom = region_.maximum.y + 1.0;
    for (int i = 0; i < count; ++i) {
      double const u = m[0] * (x + i + 0.5) + m[1] * (y + 0.5) + m[2];
      double const v = m[3] * (x + i + 0.5) + m[4] * (y + 0.5) + m[5];
      // An image without an extent is nowhere: then these are no numbers.
      if (u > left && u < right && v > top && v < bottom)
        inside(i, std::max(int(u), region_.minimum.x),
               std::max(int(v), region_.minimum.y));
      else
        outside(i);
    }
  }

 private:
  Matrix2d matrix_;
  // Both corners belong to the region.
  BoundingBox region_;
  Point2d margin_;
};

// The size of Cell alone picks the getter, so it must be 1, 2, 4, 8 or 16 bytes. The bit_cast lets
// the same 16 bytes be read as raw data for copying or as four floats for converting.
template <typename Cell>
Cell cellAt(ImageContext& image, int x, int y) {
  if constexpr (sizeof(Cell) == 1) return image.get8(x, y);
  if constexpr (sizeof(Cell) == 2) return image.get16(x, y);
  if constexpr (sizeof(Cell) == 4) return image.get32(x, y);
  if constexpr (sizeof(Cell) == 8) return image.get64(x, y);
  if constexpr (sizeof(Cell) == 16) return std::bit_cast<Cell>(image.get128(x, y));
}

/// Draws an image through a mapping into a blank one.
class Painter {
 public:
  Painter(ImageRep& output, ImageContext& image, Mapping const& mapping,
          ImagePixel const& outside)
      : output_(output), image_(image), mapping_(mapping), outside_(outside) {}

  /// Both images have the same model.
  void copy();
  /// From any RGB to 8-bit RGBA.
  void convert(DataModel const& model);

 private:
  template <typename Paint>
  void forEachRow(Paint paint);
  template <typename Pixel, typename PixelAt>
  void paint(Pixel outside, PixelAt pixelAt);
  template <typename Cell>
  void copyCells();
  void copyBits();
  template <typename Cell, typename ByteOf>
  void convertCells(DataModel const& model, ByteOf byteOf);

  // All four are references: what they refer to must live until the painting is done.
  ImageRep& output_;
  ImageContext& image_;
  Mapping const& mapping_;
  ImagePixel const& outside_;
};

/// Calls `paint(row, x, y, count)` for all runs of pixels, tile by tile: each shows a
/// small part of the image, whose tiles stay at hand.
template <typename Paint>
void Painter::forEachRow(Paint paint) {
  Size const size = output_.size(), tile = output_.tileSize();
  // The division comes first, so a tile's width must be a multiple of 8: 64 pixels of 32 bits make
  // 8 * 32 = 256 bytes.
  int const rowBytes =
      tile.width / 8 * DataModel::bitsPerPixel(output_.dataModel()->bitsPerPixel());
  // One tile is enough for the output, because each is put back before the next is fetched.
  std::unique_ptr<ImageContext> const context(Internal::makeContext(
      output_.createContext(ImageContext::ReadWrite, size, Offset(0, 0), 1)));
  int rows, columns;
  output_.numTiles(rows, columns);
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      // Tiles at the right and bottom may reach beyond the image and are painted up to its edge:
      // with a width of 100 and tiles of 64, the second column starts at 64 and gets 36 pixels.
      // The pointer still moves on by a full tile row.
      unsigned char* pixels;
      context->getTile(row, column, pixels);
      int const x = column * tile.width, y = row * tile.height;
      int const width = std::min(tile.width, size.width - x);
      int const height = std::min(tile.height, size.height - y);
      for (int i = 0; i < height; ++i, pixels += rowBytes) paint(pixels, x, y + i, width);
      context->putTile();
    }
}

// Pixel sets the step within a row, so it must be as large as a pixel of the output.
template <typename Pixel, typename PixelAt>
void Painter::paint(Pixel outside, PixelAt pixelAt) {
  forEachRow([&](unsigned char* row, int x, int y, int count) {
    auto* const pixels = reinterpret_cast<Pixel*>(row);
    mapping_.forEachPixel(
        x, y, count, [&](int i, int u, int v) { pixels[i] = pixelAt(u, v); },
        [&](int i) { pixels[i] = outside; });
  });
}

template <typename Cell>
void Painter::copyCells() {
  paint(outside_.as<Cell>(), [&](int x, int y) { return cellAt<Cell>(image_, x, y); });
}

// The row is cleared first because set can add ones but not take any away. The first pixel is the
// highest bit: pixel 10 lies in byte 1 under the mask 0x80 >> 2 = 0x20.
void Painter::copyBits() {
  forEachRow([&](unsigned char* row, int x, int y, int count) {
    std::fill_n(row, (count + 7) / 8, std::uint8_t(0));
    auto const set = [&](int i, bool bit) { row[i / 8] |= bit ? 0x80 >> i % 8 : 0; };
    mapping_.forEachPixel(
        x, y, count, [&](int i, int u, int v) { set(i, image_.get1(u, v)); },
        [&](int i) { set(i, outside_.value[0]); });
  });
}

// The number of bits is all that counts here. Channels keep their order and meaning, since nothing
// looks into a pixel.
void Painter::copy() {
  switch (output_.dataModel()->bitsPerPixel()) {
    case Attributes::Bits1:
      return copyBits();
    case Attributes::Bits8:
      return copyCells<std::uint8_t>();
    case Attributes::Bits16:
      return copyCells<std::uint16_t>();
    case Attributes::Bits32:
      return copyCells<std::uint32_t>();
    case Attributes::Bits64:
      return copyCells<std::uint64_t>();
    case Attributes::Bits128:
      return copyCells<_ORVI_DATA128>();
  }
}

/// `byteOf(pixel, channel)` is from 0 to 255; the alpha is channel 3.
template <typename Cell, typename ByteOf>
void Painter::convertCells(DataModel const& model, ByteOf byteOf) {
  // The result has red in its lowest byte and alpha in its highest. In the source red is channel
  // `red` and blue is 2 - red, so a pixel with red at 2 has its blue at 0 and the two change
  // places.
  PixelRows::withRedAt(model.channelOrder(), [&](auto red) {
    auto const rgbaOf = [=](Cell const& pixel) {
      return std::uint32_t(byteOf(pixel, red)) | std::uint32_t(byteOf(pixel, 1)) << 8 |
             std::uint32_t(byteOf(pixel, 2 - red)) << 16 |
             std::uint32_t(byteOf(pixel, 3)) << 24;
    };
    // A model that leaves bits of a pixel unused has no alpha there, and what those bits hold must
    // not show. With 24 of 32 bits used, the alpha is forced to 255 by the OR.
    bool const hasAlpha =
        model.bitsUsedPerPixel() == DataModel::bitsPerPixel(model.bitsPerPixel());
    std::uint32_t const alpha = hasAlpha ? 0 : 0xFF000000;
    // An outside colour that is already RGBA is taken as it is. Any other is a pixel of the
    // image's model and goes through the same conversion as the image's pixels.
    paint(outside_.pixelType == Attributes::PixelRgb
              ? outside_.as<std::uint32_t>()
              : rgbaOf(outside_.as<Cell>()) | alpha,
          [&](int x, int y) { return rgbaOf(cellAt<Cell>(image_, x, y)) | alpha; });
  });
}

// Each case gives the type a pixel is read as and a way to bring one channel to 0 to 255. Channels
// are numbered by their place in the pixel; convertCells puts red and blue in order afterwards.
void Painter::convert(DataModel const& model) {
  switch (model.dataModelType()) {
    case Attributes::TypeRgb:
      return convertCells<std::uint32_t>(model, [](std::uint32_t pixel, int channel) {
        return PixelRows::channel(pixel, channel);
      });
    // Five bits are scaled so that 31 becomes 255; 16 becomes 131. In the 555 layout the top bit
    // is the alpha, 0 or 255.
    case Attributes::TypeRgb5b:
      if (model.bitFields() == Attributes::Fields555)
        return convertCells<std::uint16_t>(model, [](unsigned pixel, int channel) {
          return channel == 3 ? (pixel >> 15) * 255
                              : (pixel >> 5 * channel & 31) * 255 / 31;
        });
      // Here the middle channel has six bits, which moves the third one up to bit 11. No bit is
      // left for an alpha, so it is 255.
      return convertCells<std::uint16_t>(model, [](unsigned pixel, int channel) {
        return channel == 3   ? 255
               : channel == 1 ? (pixel >> 5 & 63) * 255 / 63
                              : (pixel >> (channel == 2 ? 11 : 0) & 31) * 255 / 31;
      });
    // Three channels of ten bits lie below an alpha of two. The fraction is cut off: 512 gives
    // 127.6 and so 127.
    case Attributes::TypeRgb10:
      return convertCells<std::uint32_t>(model, [](unsigned pixel, int channel) {
        return channel == 3 ? int((pixel >> 30) / 3.0 * 255.0)
                            : int((pixel >> 10 * channel & 1023) / 1023.0 * 255.0);
      });
    case Attributes::TypeRgb16i:
      return convertCells<std::uint64_t>(model, [](std::uint64_t pixel, int channel) {
        return int(PixelRows::channel(pixel, channel) / 65535.0 * 255.0);
      });
    // The 16 bits are the pattern of a half float, not a number to be scaled, so they are set as
    // bits before the value is used.
    case Attributes::TypeRgb16f:
      return convertCells<std::uint64_t>(model, [](std::uint64_t pixel, int channel) {
        Imath::half sample;
        sample.setBits(std::uint16_t(PixelRows::channel(pixel, channel)));
        return PixelRows::grayByte(sample);
      });
    // Whatever RGB type isn't named above is read as four floats.
    default:
      return convertCells<Floats>(model, [](Floats const& pixel, int channel) {
        return PixelRows::grayByte(pixel.at[channel]);
      });
  }
}

/// How many tiles of the image the rows of an output tile can cross: the next row needs
/// them again.
int tilesToKeep(ImageRep const& image, ImageRep const& output, Matrix2d const& toImage) {
  // Along an output tile the position in the image moves by m[0] across and m[3] down for each
  // pixel. Shrunk to half without rotation, with tiles of equal width, a row crosses 2 tiles and 6
  // are kept. The limit is applied before the conversion to int, which a huge value would
  // overflow; a NaN gives the limit as well.
  int rows, columns;
  image.numTiles(rows, columns);
  double const crossed = (std::fabs(toImage.m[0]) + std::fabs(toImage.m[3])) *
                         output.tileSize().width / image.tileSize().width;
  return int(std::min<double>(rows + columns, crossed + 4));
}

}  // namespace

RowProviderInterface* applyAffine(Image const* image, Size const& output,
                                  Point2d const& origin, Vector2d const& xAxis,
                                  Vector2d const& yAxis, bool rawData) {
  // The image is checked here already, because its size and clear colour are needed for the call.
  // The region's corners are inclusive, hence the - 1.
  ImageRep const* const rep = image ? Internal::getRep(image) : nullptr;
  if (!rep) return nullptr;
  Size const size = rep->size();
  return applyAffine(image,
                     BoundingBox(Offset(0, 0), Offset(size.width - 1, size.height - 1)),
                     rep->clearColor(), output, origin, xAxis, yAxis, rawData);
}

RowProviderInterface* applyAffine(Image const* image, BoundingBox const& region,
                                  ImagePixel const& outside, Size const& output,
                                  Point2d const& origin, Vector2d const& xAxis,
                                  Vector2d const& yAxis, bool rawData, bool needsAlpha) {
  ImageRep* const rep = image ? Internal::getRep(image) : nullptr;
  if (!rep || !rep->isValid() || output.width < 1 || output.height < 1) return nullptr;

  Size const size = rep->size();
  DataModel const& model = *rep->dataModel();
  // RGB of another depth or packing is converted in any case, 8-bit RGB just when an alpha is
  // asked for and it has none. Models that aren't RGB stay, even with needsAlpha.
  bool const becomesRgba =
      RgbModel::isRgb(model.dataModelType()) &&
      (model.dataModelType() != Attributes::TypeRgb || (needsAlpha && !hasAlpha(model)));
  RgbModel const rgba;
  DataModel const& delivered = becomesRgba ? rgba : model;
  auto rendered = std::make_unique<Image>(
      output, &delivered, ImagePixel(delivered.pixelType()), DataModel::TileAutomatic);
  ImageRep& target = *Internal::getRep(rendered.get());

  // The image's corner and edges as they lie in the output are mapped onto its own pixel grid. An
  // image 100 wide with an xAxis of (50, 0) thus moves 2 image pixels for each output pixel.
  Matrix2d const toImage =
      Matrix2d::alignCoordSys(origin, xAxis, yAxis, Point2d(0, 0),
                              Vector2d(size.width, 0), Vector2d(0, size.height));
  // Never the image's own context: that serves one thread at a time.
  std::unique_ptr<ImageContext> const source(Internal::makeContext(rep->createContext(
      ImageContext::ReadOnly, size, Offset(0, 0), tilesToKeep(*rep, target, toImage))));
  Mapping const mapping(toImage, region);
  // copy needs the outside colour in the image's model, while convert takes it in either form.
  ImagePixel const around = becomesRgba ? outside : colorIn(model, outside);
  Painter painter(target, *source, mapping, around);
  if (becomesRgba)
    painter.convert(model);
  else
    painter.copy();

  // The provider takes the image over, so this has to follow the painting.
  auto* const rows = new DeadmanImageRowProvider(rendered.release());
  return rawData ? rows : convertIfNeeded(rows);
}

// Without a known model the input itself is returned. Otherwise both models must be a
// ColorModelInterface; the cast of a reference throws std::bad_cast if the input's isn't.
RowProviderInterface* convertIfNeeded(RowProviderInterface* input) {
  DataModel const& model = *input->dataModel();
  auto const known = knownModelFor(model);
  if (!known) return input;
  return dynamic_cast<ColorModelInterface const&>(model).getModelConversionTo(
      dynamic_cast<ColorModelInterface const*>(known.get()), input);
}

bool bufferedImageBottomUpPaste(Image* image, RowProviderInterface* rows,
                                Offset const& offset, bool transparent) {
  // Everything is checked before the paste, so a false answer means that no row has been read.
  auto* const pixels =
      image ? dynamic_cast<StaticImage*>(Internal::getRep(image)) : nullptr;
  if (!pixels || !pixels->isValid() || !rows || !rows->isValid()) return false;
  pixels->bottomUpPaste(rows, offset, transparent);
  return true;
}

}  // namespace Orvi
