/*
 * Reads a CALS stream as a file of one frame. Constructing the frame reads the 2048 bytes of
 * header and fills format_ when type and size are acceptable; getFrame hands out the frame just in
 * that case. Rows then come from a CalsRowIterator on the same shared stream, and properties from
 * the header kept in the frame.
 */
#include "formats/CALS/CalsReadFile.h"

#include <algorithm>
#include <utility>

#include "formats/CALS/CalsProperties.h"
#include "formats/CALS/CalsRowIterator.h"

using Orvi::FormatCodecPropertyInterface;

namespace {

/// The two orientations whose pixels run the same way along a row.
struct Turn {
  int pixelDirection;
  Orvi::Orientation rowsToTheLeft;  // as seen along a row
  Orvi::Orientation rowsToTheRight;
};

// With pixels at 0 degrees, to the right, rows at 90 run upwards and give OrientationUpsideDown,
// while rows at 270 run down and give OrientationTopDown.
constexpr Turn turns[] = {
    {0, Orvi::OrientationUpsideDown, Orvi::OrientationTopDown},
    {90, Orvi::OrientationTransverse, Orvi::OrientationTurnedRight},
    {180, Orvi::OrientationMirrored, Orvi::OrientationHalfTurn},
    {270, Orvi::OrientationTransposed, Orvi::OrientationTurnedLeft},
};

Orvi::Orientation orientationOf(CalsHeader const& header) {
  int rowDirection = 0, pixelDirection = 0;
  header.getRasterOrientation(rowDirection, pixelDirection);
  // A row direction other than 90 counts as 270. A malformed record reads as 0 and 0 and so ends
  // as top-down, as does a pixel direction that is not in the table, such as 45.
  for (Turn const& turn : turns)
    if (turn.pixelDirection == pixelDirection)
      return rowDirection == 90 ? turn.rowsToTheLeft : turn.rowsToTheRight;
  return Orvi::OrientationTopDown;
}

bool readHeader(CodecSupport::StreamReader& stream, CalsHeader& header) {
  CodecSupport::seekTo(stream, 0);  // where it can
  return CodecSupport::readExactly(
      stream,
      {reinterpret_cast<std::uint8_t*>(header.header()), CalsHeader::headerSize()});
}

// A malformed count reads as 0 and is refused. For 3300 rows the stream must hold at least 2048 +
// 413 = 2461 bytes.
bool isPossibleSize(CodecSupport::StreamReader& stream, int rows, int columns) {
  // A row that equals the one above takes a single bit, however wide it is.
  return std::min(rows, columns) >= 1 &&
         std::max(rows, columns) <= CalsHeader::mostPixels &&
         !CodecSupport::isShorterThan(stream, CalsHeader::headerSize() + (rows + 7) / 8);
}

}  // namespace

// ownStream_ is declared before stream_ and so is built first, which the last initializer relies
// on.
CalsReadFile::CalsReadFile(Orvi::ImageFormatCodec const& codec,
                           Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder),
      ownStream_(new FormatStreamIo(file)),
      stream_(*ownStream_) {}

CalsReadFile::CalsReadFile(Orvi::ImageFormatCodec const& codec,
                           Orvi::DataStreamInterface* stream)
    : ReadFileBase(codec), stream_(*stream) {}

Orvi::ReadImageFileFrameInterface* CalsReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  auto frame = std::make_unique<CalsReadFileFrame>(stream_);
  return frame->validate() ? withSideFiles(std::move(frame)) : nullptr;
}

CalsReadFileFrame::CalsReadFileFrame(CodecSupport::SharedStream const& stream)
    : stream_(stream) {
  CodecSupport::StreamReader reader(stream_);
  if (!readHeader(reader, header_)) return;
  CalsHeader::CALS_TYPE type;
  int columns = 0, rows = 0;
  header_.getRasterType(type);
  header_.getRasterPixelCounts(columns, rows);
  // Returning early leaves format_ without rows, which is how validate() learns of the failure.
  if (type != CalsHeader::Type1 || !isPossibleSize(reader, rows, columns)) return;
  format_ = CodecSupport::bitonalFormat(rows, columns);
  format_.orientation = orientationOf(header_);
}

Orvi::RowIteratorInterface* CalsReadFileFrame::getRowIterator() {
  // Just the first iterator may count on the stream standing behind the header; later ones have to
  // go back there.
  return new CalsRowIterator(stream_, std::exchange(isBehindHeader_, false),
                             format_.columns, format_.rows);
}

Orvi::FormatCodecPropertySetIterator* CalsReadFileFrame::newPropertySetIterator() {
  std::unique_ptr<CalsPropertySetIterator> list(
      newCalsPropertySetIterator(header_, numCalsHeaderProperties));
  return withSideFiles(std::move(list));
}

FormatCodecPropertyInterface* CalsReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier == FormatCodecPropertyInterface::CorrelationProperty)
    return ReadFrameBase::getProperty(identifier);
  return calsProperty(header_, identifier);
}

FormatCodecPropertyInterface* CalsReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  return calsProperty(header_, name);
}
