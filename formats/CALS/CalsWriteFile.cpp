/*
 * Writes one bitonal image as a 2048-byte header with Group 4 rows behind it. The frame collects
 * the size and the properties straight in its CalsHeader, so writing starts from a finished
 * header. writeImageFileFrame first checks frame, size and number of tries, then opens the output,
 * and passes the rows through an encoder whose buffer is emptied whenever it fills beyond a
 * threshold. Unsuitable arguments throw, while a failed write of header or rows gives 0.
 */
#include "formats/CALS/CalsWriteFile.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "formats/CALS/CalsProperties.h"
#include "formats/common/fax/CCITTEncoder.h"
#include "formats/common/write/EncoderOutput.h"

using CodecSupport::EncoderOutput;
using CodecSupport::fail;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;

namespace {

bool writeHeader(Orvi::DataStreamInterface& output, CalsHeader const& header) {
  return output.write(CalsHeader::headerSize(),
                      reinterpret_cast<std::uint8_t const*>(header.header()));
}

bool writeRows(Orvi::DataStreamInterface& output, Orvi::RowIteratorInterface& rows,
               int columns) {
  // What is left above the threshold holds the worst row, and the code that ends the
  // block, which is longer than the narrowest rows.
  int const threshold = columns / 2;
  // For 1728 columns the area has 3456 bytes and the threshold is 864, so 2592 or more are free
  // before each row. For 8 columns the minimum of 64 applies, with at least 60 free.
  std::vector<std::uint8_t> area(std::max(2 * columns, 64));
  std::unique_ptr<CCITTEncoder> const encoder(CCITTEncoder::construct());
  encoder->setupEncoder(CCITT::Group4, CCITT::MostSignificantFirst, CCITT::NoFlags,
                        columns);
  encoder->encodeByRow(area.data(), static_cast<int>(area.size()));

  int held = 0, produced = 0;
  auto const writeRow = [&](std::span<std::uint8_t> row, int) {
    if (!encoder->encodeRow(row.data(), (columns + 7) / 8, produced))
      fail("buffer overflow in writing cals", FormatCodecException::MultipleFrames);
    // The encoder goes on writing where the last row ended, so `held` adds up what lies in the
    // area.
    held += produced;
    if (held <= threshold) return true;
    // Back to the start of the area, as the bytes held are written out now and `held` drops to 0.
    encoder->resetOutputPointer();
    return output.write(std::exchange(held, 0), area.data());
  };
  if (!CodecSupport::forEachRow(rows, writeRow)) return false;
  // The closing code lands behind the bytes still held, so both go out in one write.
  encoder->endEncodingRows(produced);
  return output.write(held + produced, area.data());
}

}  // namespace

bool CalsWriteFileFrame::setDimensions(int rows, int columns) {
  WriteFrameBase::setDimensions(rows, columns);
  // The base call comes first because fitsHeader() looks at format_. The header cuts longer
  // numbers, so an oversized image is kept out of it here and refused at writing.
  if (fitsHeader()) header_.setRasterPixelCounts(columns, rows);
  return true;
}

bool CalsWriteFileFrame::setDataModel(Orvi::DataModelAttributes::DataModelType type) {
  if (type != Orvi::DataModelAttributes::TypeBitonal)
    fail("Invalid Color Model", FormatCodecException::InvalidParameter);
  return true;
}

bool CalsWriteFileFrame::setBitsPerPixel(int bits) {
  if (bits != 1)
    fail("Invalid Bits Per Pixel", FormatCodecException::UnsupportedPixelFormat);
  return true;
}

bool CalsWriteFileFrame::setBitsUsedPerPixel(int bits) { return setBitsPerPixel(bits); }

Orvi::FormatCodecPropertySetIterator* CalsWriteFileFrame::newPropertySetIterator() {
  // Room for the header's eight properties and the compatibility.
  std::unique_ptr<CalsPropertySetIterator> list(
      newCalsPropertySetIterator(header_, numCalsHeaderProperties + 1));
  CalsCompatabilityProperty const compatibility(isCompatible_);
  list->appendProperty(&compatibility);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* CalsWriteFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier == FormatCodecPropertyInterface::CorrelationProperty)
    return WriteFrameBase::getProperty(identifier);
  return calsProperty(header_, identifier);
}

FormatCodecPropertyInterface* CalsWriteFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  CalsCompatabilityProperty const compatibility(isCompatible_);
  return CodecSupport::sameText(name, compatibility.getName())
             ? compatibility.clone()
             : calsProperty(header_, name);
}

bool CalsWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  // The type of the object decides, not its name; for a text, the name then selects the record.
  if (auto const* text = dynamic_cast<CalsStringProperty const*>(property))
    return setText(*text);
  if (auto const* density = dynamic_cast<CalsDensityProperty const*>(property)) {
    // Refused rather than cut: 10000 answers false and leaves the header as it was.
    if (density->density() < 0 || density->density() > CalsHeader::highestDensity)
      return false;
    header_.setRasterDensity(density->density());
    return true;
  }
  if (auto const* flag = dynamic_cast<CalsCompatabilityProperty const*>(property))
    return flag->getValue(isCompatible_);
  return WriteFrameBase::setProperty(property);
}

void CalsWriteFileFrame::resetProperties() {
  // A null text becomes "NONE". The pixel counts stay.
  for (CalsTextRecord const& text : calsTextRecords)
    header_.setText(text.record, nullptr);
  header_.setRasterDensity(CalsDensityProperty::standard);
}

bool CalsWriteFileFrame::fitsHeader() const {
  return std::max(rows(), columns()) <= CalsHeader::mostPixels;
}

bool CalsWriteFileFrame::setText(CalsStringProperty const& property) {
  Orvi::StringBuffer value;
  property.getValue(value);
  auto const* const text = findCalsTextRecord(property.getName());
  // The name must be the keyword of a free-text record, so others, such as the pixel counts, can't
  // be overwritten this way.
  if (!text || value.type() != Orvi::StringBuffer::Ascii) return false;
  header_.setText(text->record, value.toUtf8().c_str());
  return true;
}

CalsWriteFile::CalsWriteFile(Orvi::ImageFormatCodec const& codec,
                             Orvi::DataStreamInterface* stream)
    : WriteFileBase(codec), clientStream_(stream) {}

Orvi::WriteImageFileFrameInterface* CalsWriteFile::newWriteImageFileFrameInterface() {
  return new CalsWriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

bool CalsWriteFile::setFileName(Orvi::FileSpecifier const& file) {
  return !clientStream_ && WriteFileBase::setFileName(file);
}

int CalsWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                       Orvi::RowIteratorInterface* rows) {
  auto& own = CodecSupport::requireFrame<CalsWriteFileFrame>(frame, rows);
  CodecSupport::requireSize(*rows, own.rows(), own.columns());
  if (!own.fitsHeader())
    fail("Image too large for CALS", FormatCodecException::InvalidDimensions);
  // Set after the checks above, so a refused frame or size leaves the one try unused, whereas a
  // failed write uses it up. The output is opened later still, so none of these refusals touches a
  // file.
  if (std::exchange(hasTried_, true))
    fail("Cals does not support multiple frames", FormatCodecException::MultipleFrames);

  auto output = clientStream_ ? EncoderOutput(*clientStream_) : EncoderOutput(file_);
  // An output that broke off is not completed.
  if (!writeHeader(output.stream(), own.header()) ||
      !writeRows(output.stream(), *rows, own.columns()))
    return 0;
  return own.finish(1, [&] { return output.tryToComplete(); });
}
