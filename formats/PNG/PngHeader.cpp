/*
 * Reads the layout of the pixels from libpng's structures and maps stored samples to the values in
 * the delivered rows, which have 1, 8 or 32 bits a pixel. The attributes are taken once in the
 * constructor, and the methods work from these copies.
 */
#include "formats/PNG/PngHeader.h"

#include <png.h>

using Orvi::DataModelAttributes;

namespace {

bool startsWithBlack(png_structp png, png_infop info) {
  png_colorp entries = nullptr;
  int count = 0;
  png_get_PLTE(png, info, &entries, &count);
  // A grey file has no palette and counts as black first, as its 0 is black.
  return count < 1 || (entries[0].red | entries[0].green | entries[0].blue) == 0;
}

}  // namespace

PngHeader::PngHeader(png_structp png, png_infop info)
    : width(static_cast<int>(png_get_image_width(png, info))),
      height(static_cast<int>(png_get_image_height(png, info))),
      bitDepth(png_get_bit_depth(png, info)),
      colorType(png_get_color_type(png, info)),
      isInterlaced(png_get_interlace_type(png, info) != PNG_INTERLACE_NONE),
      isComplemented(bitDepth == 1 && startsWithBlack(png, info)) {}

DataModelAttributes::DataModelType PngHeader::dataModel() const {
  // The depth is asked first, so that a file with a palette and 1 bit is bitonal too.
  if (bitDepth == 1) return DataModelAttributes::TypeBitonal;
  if (colorType == PNG_COLOR_TYPE_GRAY) return DataModelAttributes::TypeRgbGray;
  if (colorType == PNG_COLOR_TYPE_PALETTE) return DataModelAttributes::TypeRgbPalette;
  return DataModelAttributes::TypeRgb;
}

int PngHeader::deliveredBits() const {
  return bitDepth == 1 ? 1 : dataModel() == DataModelAttributes::TypeRgb ? 32 : 8;
}

std::uint8_t PngHeader::delivered(unsigned int stored) const {
  unsigned int const largest = (1u << bitDepth) - 1;
  // As libpng, which ignores the bits above the depth when it compares a key.
  unsigned int const sample = stored & largest;
  if (bitDepth == 1) return sample ^ isComplemented;
  if (bitDepth == 16) return sample >> 8;
  // 255 / largest is a whole number for 2, 4 and 8 bits: 12 of 4 bits becomes 12 * 17 = 204.
  return colorType == PNG_COLOR_TYPE_PALETTE ? sample : sample * (255 / largest);
}
