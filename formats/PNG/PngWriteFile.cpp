/*
 * Writes one frame as a PNG to the client's stream or to a file. The client first describes the
 * image on the frame, whose `setProperty` collects copies of what the file can hold.
 * `writeImageFileFrame` then checks the rows and calls `encode`, which sets header, palette and
 * properties before it writes pixels. The end of the file is written in the callback given to
 * `finish`. The model has to be set before the properties, since setting it drops them.
 */
#include "formats/PNG/PngWriteFile.h"

#include <algorithm>
#include <array>
#include <span>

#include "formats/common/write/EncoderOutput.h"
#include "formats/PNG/PngCoder.h"
#include "formats/PNG/PngLocal.h"
#include "formats/PNG/PngRowStore.h"

using CodecSupport::EncoderOutput;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;
using Orvi::FormatCodecTransparency;

namespace {

void setPalette(png_structp png, png_infop info, std::span<std::uint8_t const> bytes) {
  std::array<png_color, PNG_MAX_PALETTE_LENGTH> entries;
  // Three bytes make an entry, so 768 bytes give 256 colours. One or two bytes left over at the
  // end are ignored.
  std::size_t const count = bytes.size() / 3;
  for (std::size_t i = 0; i < count; ++i)
    entries[i] = {bytes[3 * i], bytes[3 * i + 1], bytes[3 * i + 2]};
  png_set_PLTE(png, info, entries.data(), static_cast<int>(count));
}

template <typename... Kinds>
bool isOneOf(FormatCodecPropertyInterface const* property) {
  // The casts are tried in turn until one fits. A null property fits none.
  return (dynamic_cast<Kinds const*>(property) || ...);
}

// Does nothing for a property of another kind, so `writeProperties` can offer every property to
// each kind in turn.
template <typename Kind>
void writeIfIts(FormatCodecPropertyInterface const* property, png_structp png,
                png_infop info) {
  if (auto const* const own = dynamic_cast<Kind const*>(property)) own->write(png, info);
}

void writeProperties(PngPropertySetIterator& set, png_structp png, png_infop info) {
  // A chunk that libpng refuses, like a gamma that contradicts sRGB, costs no picture.
  png_set_benign_errors(png, 1);
  for (set.start(); !set.endOfList(); set.step()) {
    FormatCodecPropertyInterface const* const property = set.openProperty();
    writeIfIts<PngCustomProperty>(property, png, info);
    writeIfIts<PngCompression>(property, png, info);
    writeIfIts<PngDensity>(property, png, info);
    writeIfIts<PngTransparency>(property, png, info);
    writeIfIts<PngBackground>(property, png, info);
  }
  // The leniency ends with the properties: while rows are written, libpng treats such errors as
  // errors again.
  png_set_benign_errors(png, 0);
}

void writeRow(PngEncoder& encoder, std::uint8_t const* row) {
  encoder.run([&] { png_write_row(encoder.png(), row); });
}

bool writePlain(PngEncoder& encoder, Orvi::RowIteratorInterface& rows) {
  return CodecSupport::forEachRow(rows, [&](std::span<std::uint8_t> row, int) {
    writeRow(encoder, row.data());
    return true;
  });
}

// libpng wants the full set of rows again in each pass, but the client's rows are gone through
// once. They are therefore all kept first: 100 rows in 7 passes make 700 calls of `writeRow`.
bool writeInterlaced(PngEncoder& encoder, Orvi::RowIteratorInterface& rows, int passes) {
  int const height = rows.numRows();
  PngRowStore picture(height, rows.rowBytes());
  auto const keep = [&](std::span<std::uint8_t> row, int index) {
    std::ranges::copy(row, picture.row(index));
    return true;
  };
  if (!CodecSupport::forEachRow(rows, keep)) return false;
  for (int pass = 0; pass < passes; ++pass)
    for (int i = 0; i < height; ++i) writeRow(encoder, picture.row(i));
  return true;
}

}  // namespace

PngWriteFileFrame::PngWriteFileFrame(CodecSupport::SideFiles sideFiles)
    : WriteFrameBase(std::move(sideFiles)) {
  // With this start value, an RGB model set before any bit count gets the colour type with alpha.
  // Whether alpha is stored is decided later, in `storedColorType`.
  format_.bitsUsed = 32;
}

bool PngWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  // `takes` judges properties by colour type, so those accepted for the old model may not suit the
  // new one. A histogram taken for a palette would be wrong for grey.
  resetProperties();
  switch (type) {
    case DataModelAttributes::TypeRgb:
      colorType_ = format_.bitsUsed == 32 ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB;
      break;
    case DataModelAttributes::TypeRgbPalette:
      colorType_ = PNG_COLOR_TYPE_PALETTE;
      break;
    case DataModelAttributes::TypeRgbGray:
    case DataModelAttributes::TypeBitonal:
      colorType_ = PNG_COLOR_TYPE_GRAY;
      break;
    default:
      return false;
  }
  return WriteFrameBase::setDataModel(type);
}

bool PngWriteFileFrame::setBitsPerPixel(int bits) {
  bitsPerPixel_ = bits;
  return true;
}

bool PngWriteFileFrame::setBitsUsedPerPixel(int bits) {
  // Just 24 and 32 change the colour type. Smaller counts, such as 4 for grey or a palette, leave
  // what the model chose.
  if (bits == 32) colorType_ = PNG_COLOR_TYPE_RGB_ALPHA;
  if (bits == 24) colorType_ = PNG_COLOR_TYPE_RGB;
  return WriteFrameBase::setBitsUsedPerPixel(bits);
}

// The list is made anew for the current colour type, and the caller owns it.
Orvi::FormatCodecPropertySetIterator* PngWriteFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<PngPropertySetIterator>();
  PngLocal::createPngProperties(colorType_, *list);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* PngWriteFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // An identifier alone can't tell which named property is meant; the overload that takes a name
  // looks them up.
  if (identifier == FormatCodecPropertyInterface::NamedProperty) return nullptr;
  return WriteFrameBase::getProperty(identifier);
}

FormatCodecPropertyInterface* PngWriteFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  PngPropertySetIterator named;
  PngLocal::createNamedProperties(colorType_, named);
  return CodecSupport::firstProperty(named, name).release();
}

// A histogram counts the use of palette entries and needs a palette. Apart from that and the grey
// significant bits, the colour type doesn't matter.
bool PngWriteFileFrame::takes(PngFormatCodec::PngIdentifier identifier) const {
  if (identifier == PngFormatCodec::GraySignificantBits)
    return colorType_ == PNG_COLOR_TYPE_GRAY;
  return identifier != PngFormatCodec::Histogram || colorType_ == PNG_COLOR_TYPE_PALETTE;
}

CodecSupport::Property PngWriteFileFrame::toWrite(
    FormatCodecPropertyInterface const* property) const {
  // `writeProperties` knows transparency just as `PngTransparency`, so the general kind is
  // converted here.
  if (auto const* const given = dynamic_cast<FormatCodecTransparency const*>(property))
    return std::make_unique<PngTransparency>(*given);
  if (auto const* const given = dynamic_cast<PngText const*>(property)) {
    auto text = std::make_unique<PngText>(*given);
    // The conversion changes the copy and leaves the client's text as it was. Text that doesn't
    // fit Latin-1 is not taken.
    return text->convertToLatin1() ? std::move(text) : nullptr;
  }
  auto const* const custom = dynamic_cast<PngCustomProperty const*>(property);
  bool const isTaken = custom
                           ? takes(custom->pngId())
                           : isOneOf<PngCompression, PngDensity, PngBackground>(property);
  return CodecSupport::Property(isTaken ? property->clone() : nullptr);
}

bool PngWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  CodecSupport::Property const own = toWrite(property);
  // What the PNG itself can't hold is offered to the base class, whose answer the client gets.
  if (!own) return WriteFrameBase::setProperty(property);
  writeSet_->appendProperty(own.get());
  return true;
}

void PngWriteFileFrame::resetProperties() {
  writeSet_ = std::make_unique<PngPropertySetIterator>();
  correlations_ = std::make_unique<CodecSupport::PropertyList>();
}

bool PngWriteFileFrame::requiredPropertiesSet() const {
  // Grey is colour type 0, so the test must let zero pass; -1 stands for a model not yet set.
  return colorType_ >= 0 && bitsPerPixel_ >= 1 && format_.columns > 0 && format_.rows > 0;
}

bool PngWriteFileFrame::isRgb() const {
  return colorType_ == PNG_COLOR_TYPE_RGB || colorType_ == PNG_COLOR_TYPE_RGB_ALPHA;
}

bool PngWriteFileFrame::isBitonal() const {
  // Bitonal and grey share a colour type, and the model tells them apart. RGB is ruled out first
  // because `setBitsUsedPerPixel` can change the colour type after the model was set.
  return !isRgb() && format_.model == DataModelAttributes::TypeBitonal;
}

int PngWriteFileFrame::bitDepth() const {
  // PNG counts bits per sample, not per pixel: 32 used bits of RGB give 8, 4 bits of grey stay 4.
  return isBitonal() ? 1 : std::min(format_.bitsUsed, 8);
}

// Walks `writeSet_` from its start and so moves its position. Don't call it inside another walk of
// that set.
int PngWriteFileFrame::storedColorType() {
  if (!isRgb()) return colorType_;
  if (format_.bitsUsed != 32) return PNG_COLOR_TYPE_RGB;
  for (writeSet_->start(); !writeSet_->endOfList(); writeSet_->step())
    if (auto const* const given =
            dynamic_cast<PngTransparency*>(writeSet_->openProperty());
        given && given->getTransparencyModel() == PngTransparency::AlphaChannel)
      return PNG_COLOR_TYPE_RGB_ALPHA;
  return PNG_COLOR_TYPE_RGB;
}

int PngWriteFileFrame::storedBits() {
  if (!isRgb()) return bitDepth();
  return storedColorType() == PNG_COLOR_TYPE_RGB ? 24 : 32;
}

// These are the bits of the client's pixels, not of the file's. RGB comes in 32 bits even if 24
// are stored, and a 4-bit grey or palette pixel comes in a byte; `encode` has libpng narrow them.
void PngWriteFileFrame::requireFitting(Orvi::RowIteratorInterface& rows) const {
  CodecSupport::requireSize(rows, format_.rows, format_.columns,
                            isRgb()       ? 32
                            : isBitonal() ? 1
                                          : 8);
}

void PngWriteFileFrame::getPngStructures(png_structp png, png_infop info) {
  // The header goes first, since libpng judges the palette and other chunks by its colour type and
  // depth.
  png_set_IHDR(png, info, format_.columns, format_.rows, bitDepth(), storedColorType(),
               PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_BASE, PNG_FILTER_TYPE_BASE);
  if (colorType_ == PNG_COLOR_TYPE_PALETTE) setPalette(png, info, format_.palette);
  writeProperties(*writeSet_, png, info);
}

bool PngWriteFileFrame::encode(PngEncoder& encoder, Orvi::RowIteratorInterface& rows) {
  int const passes = encoder.run([this, png = encoder.png(), info = encoder.info()] {
    getPngStructures(png, info);
    png_write_info(png, info);
    // These transformations describe the client's rows, and must follow `png_write_info` and
    // precede the first row. For RGB the filler drops the fourth byte of a pixel. Bitonal rows are
    // inverted, as 1 is white in a PNG. Packing puts two 4-bit pixels into a byte and changes
    // nothing at 8 bits.
    if (png_get_color_type(png, info) == PNG_COLOR_TYPE_RGB)
      png_set_filler(png, 0, PNG_FILLER_AFTER);
    else if (isBitonal())
      png_set_invert_mono(png);
    else
      png_set_packing(png);
    return png_set_interlace_handling(png);
  });
  // libpng answers 1 pass unless the picture is interlaced; then the rows have to be stored.
  return passes == 1 ? writePlain(encoder, rows) : writeInterlaced(encoder, rows, passes);
}

PngWriteFile::PngWriteFile(PngFormatCodec const& codec, Orvi::DataStreamInterface* stream)
    : WriteFileBase(codec), clientStream_(stream) {}

Orvi::WriteImageFileFrameInterface* PngWriteFile::newWriteImageFileFrameInterface() {
  return new PngWriteFileFrame(clientStream_ ? nullptr
                                             : CodecSupport::newSideFiles(codec_, file_));
}

int PngWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                      Orvi::RowIteratorInterface* rows) {
  auto* const pngFrame = dynamic_cast<PngWriteFileFrame*>(frame);
  bool const hasOutput = clientStream_ || file_.type() == Orvi::FileSpecifier::Path;
  if (isWritten_ || !pngFrame || !rows || !hasOutput) return 0;
  // Rows that don't fit throw here, before an `EncoderOutput` is made.
  pngFrame->requireFitting(*rows);

  EncoderOutput output =
      clientStream_ ? EncoderOutput(*clientStream_) : EncoderOutput(file_);
  PngEncoder encoder;
  encoder.start(output.stream());
  if (!pngFrame->encode(encoder, *rows)) return 0;
  // `isWritten_` is set after the end is written and the output completed. If either throws, it
  // stays false and the object still accepts a frame.
  return pngFrame->finish(pngFrame->storedBits(), [&] {
    encoder.run([&] { png_write_end(encoder.png(), encoder.info()); });
    output.complete();
    return isWritten_ = true;
  });
}
