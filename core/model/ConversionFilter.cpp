/*
 * Pulls one row from the input for each row asked for and leaves the pixels to the derived class's
 * convertRow(). Single colours take the same path as a row of one pixel, so both come out alike. A
 * derived constructor has to call start() once the input is connected, because sizes, options and
 * the buffer are set there.
 */
#include "core/model/ConversionFilter.h"

#include <algorithm>
#include <cstring>

#include "core/model/ChannelExchange.h"

namespace Orvi {

ConversionFilter::ConversionFilter(RowProviderInterface* input) { connectInput(input); }

ConversionFilter::ConversionFilter(RowProviderInterface* input, DataModel const& read) {
  if (!connectAs(input, read))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
}

void ConversionFilter::start(DataModel const& output, Options options) {
  RowProviderInterface const& rows = *input(0);
  Size const size = rows.size();
  init(size, output);
  options_ = options;
  width_ = size.width;
  rowsRemaining_ = size.height;
  // In place there is no buffer, so the caller's row must have room for a row of the input.
  if (!options.inPlace) buffer_.setSize(rows.bytesPerRow());
}

void ConversionFilter::getNextRow(DataBuffer& row) {
  DataBuffer& source = options_.inPlace ? row : buffer_;
  // Pulled even when the width is 0, which keeps both row counts in step.
  input(0)->getNextRow(source);
  if (width_ > 0) {
    if (!options_.inPlace) clearPadding(row);
    convertRow(source.dataPtr(), row.dataPtr(), width_);
  }
  --rowsRemaining_;
}

int ConversionFilter::rowsRemaining() { return rowsRemaining_; }

void ConversionFilter::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  convert(color);
}

void ConversionFilter::convert(ImagePixel& color) const {
  DataModel const& from = *input(0)->dataModel();
  DataModel const& to = *dataModel();
  auto const isOf = [&](DataModel const& model) {
    return color.pixelType == model.pixelType() ||
           color.pixelType == otherChannelOrder(model.pixelType());
  };
  if (options_.anyColor ? isOf(to) : !isOf(from)) return;
  // convertRow() expects the input's channel order, so a colour in the other order is turned
  // first.
  if (isOf(from) && color.pixelType != from.pixelType())
    exchangeChannels(color, from.bitFields());

  // A row of a single pixel. Colours hold a bit as a number, rows in the highest bit.
  ImagePixel pixel(to.pixelType());
  alignas(16) std::uint8_t in[16], out[16] = {};
  std::memcpy(in, color.value, sizeof in);
  // A bit value of 1 becomes 0x80 here, and a resulting 0x80 is brought back to 1 below.
  if (from.bitsPerPixel() == DataModelAttributes::Bits1) in[0] = in[0] ? 0x80 : 0;
  convertRow(in, options_.inPlace ? in : out, 1);
  std::copy_n(options_.inPlace ? in : out, sizeof out, pixel.value);
  if (to.bitsPerPixel() == DataModelAttributes::Bits1) pixel.value[0] >>= 7;
  color = pixel;
}

}  // namespace Orvi
