/*
 * Collects what one PCX image needs in a frame object, checks it, and writes a header, run-length
 * coded rows and a closing palette. The setters refuse single values that PCX can't hold, while
 * validPcxInfo judges the values together. checkAndWrite turns the frame into a PcxHeader, and
 * that header then governs the checks of the rows, the length of each coded line and what is
 * written. A frame therefore has to be filled in completely before its rows are handed over.
 */
#include "formats/PCX/PcxWriteFile.h"

#include <algorithm>
#include <span>
#include <vector>

#include "formats/common/GreyRamp.h"
#include "formats/PCX/PcxProperties.h"

using CodecSupport::fail;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;

namespace {

constexpr std::uint8_t endPaletteMarker = 12;

[[noreturn]] void failBits(FormatCodecException::ExceptionType type =
                               FormatCodecException::UnsupportedPixelFormat) {
  fail("Invalid Bits Per Pixel", type);
}

[[noreturn]] void failSize() {
  fail("Invalid Dimensions", FormatCodecException::InvalidDimensions);
}

/// 0 for a model that isn't written.
int bitsOf(DataModelAttributes::DataModelType model) {
  if (model == DataModelAttributes::TypeBitonal) return 1;
  bool const hasBytes = model == DataModelAttributes::TypeRgbPalette ||
                        model == DataModelAttributes::TypeRgbGray;
  return hasBytes ? 8 : 0;
}

/// Answers the end of the codes, which are at most twice as long as the line.
std::uint8_t* encodeLine(std::span<std::uint8_t const> line, std::uint8_t* codes) {
  // Three bytes of 5 become runMark | 3 and then 5. A lone byte below runMark stands for itself,
  // but one at or above it needs a run of 1, or a reader would take it for a count. That case is
  // what can double the length of a line.
  for (std::size_t i = 0, count; i < line.size(); i += count) {
    std::uint8_t const value = line[i];
    // A run stops at longestRun, so a longer stretch of one value goes out as several runs.
    auto const most = std::min<std::size_t>(PcxHeader::longestRun, line.size() - i);
    for (count = 1; count < most && line[i + count] == value;) ++count;
    if (count > 1 || value >= PcxHeader::runMark)
      *codes++ = static_cast<std::uint8_t>(PcxHeader::runMark | count);
    *codes++ = value;
  }
  return codes;
}

bool encodeData(Orvi::DataStreamInterface& output, Orvi::RowIteratorInterface& rows,
                PcxHeader const& header) {
  // One buffer serves each row in turn, sized for the worst case of encodeLine.
  std::vector<std::uint8_t> codes(2 * header.bytesPerLine);
  return CodecSupport::forEachRow(rows, [&](std::span<std::uint8_t> pixels, int) {
    // Bytes that a row has beyond bytesPerLine are left out, and a run can't reach into the next
    // row because each is coded by itself.
    auto const line = pixels.first(header.bytesPerLine);
    // White is the set bit of the file.
    if (header.bitsPerPlane == 1)
      for (std::uint8_t& bits : line) bits = ~bits;
    std::uint8_t const* const end = encodeLine(line, codes.data());
    return output.write(static_cast<int>(end - codes.data()), codes.data());
  });
}

}  // namespace

PcxWriteFileFrame::PcxWriteFileFrame(CodecSupport::SideFiles sideFiles)
    : WriteFrameBase(std::move(sideFiles)) {
  // The grey ramp makes a grey image complete without any palette call.
  CodecSupport::makeGreyRamp(palette_);
}

bool PcxWriteFileFrame::setDimensions(int rows, int columns) {
  if (!PcxHeader::isLength(rows) || !PcxHeader::isLength(columns)) failSize();
  return WriteFrameBase::setDimensions(rows, columns);
}

bool PcxWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  format_.model = type;
  int const bits = bitsOf(type);
  // A model that can't be written is reported as a bad parameter, unlike a clash with the bit
  // count.
  if (bits == 0) failBits(FormatCodecException::InvalidParameter);
  // A count of 1 that was set earlier rules out the models with a byte per pixel. The other way
  // round, a bitonal model simply replaces an earlier 8.
  if (bits == 8 && format_.bitsUsed == 1) failBits();
  format_.bitsUsed = bits;
  if (bits == 1) {
    numEntries_ = 2;
    // Entry 0 is black and entry 1 white, which agrees with the inverted bits that encodeData
    // writes.
    std::ranges::copy(std::array{0, 0, 0, 255, 255, 255}, palette_.begin());
  }
  return true;
}

bool PcxWriteFileFrame::setBitsUsedPerPixel(int bits) {
  // TypeData stands for a model that isn't set yet. Until then both 1 and 8 pass; afterwards just
  // the model's own count does, so 8 fails for a bitonal frame.
  bool const hasModel = format_.model != DataModelAttributes::TypeData;
  if ((bits != 1 && bits != 8) || (hasModel && bits != bitsOf(format_.model))) failBits();
  return WriteFrameBase::setBitsUsedPerPixel(bits);
}

bool PcxWriteFileFrame::setNumPaletteEntries(int count) {
  // A count out of range leaves the earlier one in force and still answers true. The limit of 256
  // bounds the copy in setPaletteEntries to 768 bytes.
  if (count >= 1 && count <= 256) numEntries_ = count;
  return true;
}

// Reads three bytes for each entry of the current count, so setNumPaletteEntries has to come first
// when there are fewer than 256. Entries past the count keep their values.
bool PcxWriteFileFrame::setPaletteEntries(unsigned char* entries) {
  std::copy_n(entries, 3 * numEntries_, palette_.begin());
  return true;
}

Orvi::FormatCodecPropertySetIterator* PcxWriteFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<PcxPropertySetIterator>();
  PcxDensityProperty const density(dotsPerInchX_, dotsPerInchY_);
  list->appendProperty(&density);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  // The caller takes over the released list.
  return list.release();
}

FormatCodecPropertyInterface* PcxWriteFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  // Density is the one property found by name; the lookup by type does the rest.
  if (!PcxDensityProperty::hasName(name)) return nullptr;
  return getProperty(FormatCodecPropertyInterface::DensityProperty);
}

bool PcxWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  // The cast also gives null for a null property, which then goes to the base class like any other
  // kind.
  auto const* const density = dynamic_cast<PcxDensityProperty const*>(property);
  if (!density) return WriteFrameBase::setProperty(property);
  density->getDensity(dotsPerInchX_, dotsPerInchY_);
  return true;
}

void PcxWriteFileFrame::resetProperties() { dotsPerInchX_ = dotsPerInchY_ = 0; }

// A palette has to fill the whole range of its indexes: 2 entries for 1 bit, 256 for 8 bits. A
// palette image with 16 entries fails, whereas grey is exempt because its entries don't depend on
// the caller's count.
bool PcxWriteFileFrame::validPcxInfo() const {
  int const bits = bitsOf(format_.model);
  return bits != 0 && bits == format_.bitsUsed && format_.rows > 0 &&
         (format_.model == DataModelAttributes::TypeRgbGray || numEntries_ == 1 << bits);
}

PcxHeader PcxWriteFileFrame::header() const {
  PcxHeader header{.bitsPerPlane = format_.bitsUsed,
                   .columns = format_.columns,
                   .rows = format_.rows,
                   .dotsPerInchX = dotsPerInchX_,
                   .dotsPerInchY = dotsPerInchY_};
  // Comes last because the line length is worked out from the fields set above.
  header.bytesPerLine = header.usedLineBytes();
  return header;
}

// Writes the whole array whatever the entry count is, since the palette at the end of a PCX file
// has a fixed size. The marker byte in front lets a reader find it.
bool PcxWriteFileFrame::writeEndPalette(Orvi::DataStreamInterface& output) const {
  return output.write(1, &endPaletteMarker) &&
         output.write(PcxHeader::endPaletteBytes, palette_.data());
}

Orvi::WriteImageFileFrameInterface* PcxWriteFile::newWriteImageFileFrameInterface() {
  return new PcxWriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

// The checks come before writeFrame, so a frame refused here has had no header written. In the
// callback the first write that fails stops the rest, and its false becomes the callback's answer.
bool PcxWriteFile::checkAndWrite(Orvi::WriteImageFileFrameInterface* frame,
                                 Orvi::RowIteratorInterface* rows) {
  auto& pcxFrame = CodecSupport::requireFrame<PcxWriteFileFrame>(frame, rows);
  PcxHeader const header = pcxFrame.header();
  CodecSupport::requireSize(*rows, header.rows, header.columns, header.bitsPerPlane);
  if (!pcxFrame.validPcxInfo())
    fail("Parameters Set mismatch", FormatCodecException::ParametersMismatch);
  if (isWritten())
    fail("PCX does not support multiple frames", FormatCodecException::MultipleFrames);
  if (header.bytesPerLine > PcxHeader::longestLine) failSize();

  return writeFrame(pcxFrame, header.bitsPerPlane, [&](auto& output) {
    return writePcxHeader(output, header) && encodeData(output, *rows, header) &&
           pcxFrame.writeEndPalette(output);
  });
}
