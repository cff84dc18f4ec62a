/*
 * Collects the settings of one frame, checks them against the pixels on offer and encodes these.
 * The order of calls matters: the model comes first, since the bit counts are judged by it, and
 * alpha last, since setProperty() refuses it until the model is RGB with 32 bits used.
 * checkAndWrite() then makes the remaining checks before it hands the rows to TargaEncoder.
 */
#include "formats/Targa/TargaWriteFile.h"

#include <limits>

#include "formats/Targa/TargaEncoder.h"
#include "formats/Targa/TargaProperties.h"

using CodecSupport::fail;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;

bool TargaWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  format_.model = type;
  if (type != DataModelAttributes::TypeRgb &&
      type != DataModelAttributes::TypeRgbPalette &&
      type != DataModelAttributes::TypeRgbGray)
    fail("Invalid Color Model", FormatCodecException::InvalidParameter);
  return true;
}

// TypeData counts as no model yet and takes the bits of either kind. So 24 used bits pass under
// TypeData and TypeRgb, but throw under TypeRgbGray.
void TargaWriteFileFrame::requireBits(bool fitRgb, bool fitOthers) const {
  bool const fit = format_.model == DataModelAttributes::TypeData  ? fitRgb || fitOthers
                   : format_.model == DataModelAttributes::TypeRgb ? fitRgb
                                                                   : fitOthers;
  if (!fit) fail("Invalid Bits Per Pixel", FormatCodecException::UnsupportedPixelFormat);
}

bool TargaWriteFileFrame::setBitsPerPixel(int bits) {
  // RGB pixels are delivered in 32 bits even if only 24 of them are used, so 24 is valid in
  // setBitsUsedPerPixel() but not here.
  requireBits(bits == 32, bits == 8);
  return true;
}

bool TargaWriteFileFrame::setBitsUsedPerPixel(int bits) {
  format_.bitsUsed = bits;
  requireBits(bits == 24 || bits == 32, bits == 8);
  return true;
}

bool TargaWriteFileFrame::setNumPaletteEntries(int count) {
  // A count below 1 is ignored without an error, and the earlier value stands.
  if (count >= 1) WriteFrameBase::setNumPaletteEntries(count);
  return true;
}

bool TargaWriteFileFrame::isAlphaPossible() const {
  return format_.model == DataModelAttributes::TypeRgb && format_.bitsUsed == 32;
}

Orvi::FormatCodecPropertySetIterator* TargaWriteFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<TargaPropertySetIterator>();
  TargaTransparency const transparency;
  if (isAlphaPossible()) list->appendProperty(&transparency);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

bool TargaWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  using Transparency = Orvi::FormatCodecTransparency;
  auto const* const transparency = dynamic_cast<Transparency const*>(property);
  if (!transparency) return WriteFrameBase::setProperty(property);
  if (transparency->getTransparencyModel() != Transparency::AlphaChannel ||
      !isAlphaPossible())
    return false;
  // The wish is kept even if the model or the bits change later. writesAlpha() tests both again,
  // so going from 32 to 24 used bits afterwards writes no alpha.
  wantsAlpha_ = true;
  return true;
}

Orvi::WriteImageFileFrameInterface* TargaWriteFile::newWriteImageFileFrameInterface() {
  return new TargaWriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

bool TargaWriteFile::checkAndWrite(Orvi::WriteImageFileFrameInterface* frame,
                                   Orvi::RowIteratorInterface* rows) {
  auto& targaFrame = CodecSupport::requireFrame<TargaWriteFileFrame>(frame, rows);
  CodecSupport::FrameFormat const& format = targaFrame.format();
  // The encoder is needed before the size check, because it knows how many bits per pixel the rows
  // must deliver.
  TargaEncoder encoder(format, targaFrame.writesAlpha());
  CodecSupport::requireSize(*rows, format.rows, format.columns, encoder.deliveredBits());
  if (!encoder.isValid())
    fail("Parameters Set mismatch", FormatCodecException::ParametersMismatch);
  if (isWritten())
    fail("Targa does not support multiple frames", FormatCodecException::MultipleFrames);
  // A client's stream counts positions in int, so the whole file may take at most 2,147,483,647
  // bytes there. Files opened by name are exempt.
  if (writesToClient() && encoder.fileBytes() > std::numeric_limits<int>::max())
    fail("Image too large for a stream", FormatCodecException::InvalidDimensions);

  constexpr int sideFileBits = 8;  // whatever the pixels
  return writeFrame(targaFrame, sideFileBits, [&](auto& output) {
    // The chain stops at the first step that returns false, so endWritingRows() runs only once the
    // rows have all been accepted.
    return encoder.beginWritingRows(output) &&
           CodecSupport::forEachRow(*rows,
                                    [&](auto row, int) { return encoder.putRow(row); }) &&
           encoder.endWritingRows();
  });
}
