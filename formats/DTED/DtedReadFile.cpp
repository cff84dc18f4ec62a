/*
 * Presents a DTED file as one picture of signed 16-bit elevations. DtedReadFile owns the data set
 * and passes a pointer to it through the frame to the row iterator, which copies one profile for
 * each row asked for. Profiles are not turned upright on the way; the frame's orientation tells
 * the consumer how the picture lies.
 */
#include "formats/DTED/DtedReadFile.h"

#include <algorithm>
#include <cstring>

#include "formats/common/text/AsciiText.h"
#include "formats/DTED/DtedProperties.h"

using Model = Orvi::DataModelAttributes;

DtedReadFile::DtedReadFile(Orvi::ImageFormatCodec const& codec,
                           Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), dataSet_(file), files_{file} {
  std::string const path = file.path();
  std::size_t const extension = path.rfind(".dt0");
  // Companions are looked for only at level 0; otherwise the closure set stays the file alone.
  if (!dataSet_.isValid() || extension == path.npos ||
      !CodecSupport::equalsIgnoringCase(dataSet_.header()->productLevel(), "DTED0"))
    return;
  // The path is cut at the extension, so n45.dt0 leads to n45.avg, n45.min and n45.max. Those that
  // don't exist are skipped.
  for (char const* const other : {".avg", ".min", ".max"}) {
    auto const companion =
        Orvi::FileSpecifier::forPath(path.substr(0, extension) + other);
    if (FormatStreamIo::doesFileExist(companion)) files_.push_back(companion);
  }
}

int DtedReadFile::numFilesInClosureSet() const { return static_cast<int>(files_.size()); }

Orvi::FileSpecifier DtedReadFile::getClosureSetMember(int index) const {
  // An index out of range gives a default specifier instead of reading past the vector.
  return index >= 0 && index < numFilesInClosureSet() ? files_[index]
                                                      : Orvi::FileSpecifier();
}

int DtedReadFile::numFrames() const { return dataSet_.isValid() ? 1 : 0; }

Orvi::ReadImageFileFrameInterface* DtedReadFile::getFrame(int index) {
  // An invalid data set has no frames, so index 0 is refused too.
  if (index < 0 || index >= numFrames() ||
      codec_.isDecodableFile(file_, nullptr) != codec_.Decodable)
    return nullptr;
  return withSideFiles(std::make_unique<DtedReadFileFrame>(&dataSet_));
}

DtedReadFileFrame::DtedReadFileFrame(DTEDDataSet const* dataSet) : dataSet_(dataSet) {
  int height, width;
  dataSet->rasterSize(height, width);
  // Height and width are swapped because rows are profiles: a height of 121 and a width of 61 make
  // 61 rows of 121 pixels. The lower limit of 1 keeps either from being 0.
  format_ = {.rows = std::max(width, 1),
             .columns = std::max(height, 1),
             .model = Model::TypeRgbGray16i,
             .bitsPerPixel = Model::Bits16,
             .bitsUsed = 16,
             .dataType = Model::DataSigned,
             .orientation = Orvi::OrientationTurnedRight};
}

Orvi::RowIteratorInterface* DtedReadFileFrame::getRowIterator() {
  return new DtedRowIteratorData16(dataSet_, dataSet_->numProfiles(), format_.columns);
}

Orvi::FormatCodecPropertySetIterator* DtedReadFileFrame::newPropertySetIterator() {
  return withSideFiles(std::unique_ptr<CodecSupport::PropertyList>(
      DtedPropertySetIterator::createIterator(dataSet_)));
}

DtedRowIteratorData16::DtedRowIteratorData16(DTEDDataSet const* dataSet, int rows,
                                             int columns)
    : GridRowIteratorBase(rows, columns, sizeof(std::int16_t)), dataSet_(dataSet) {}

bool DtedRowIteratorData16::readRow(int row, std::span<std::uint8_t> pixels) {
  DTEDProfile const* const profile = dataSet_->getProfile(row);
  if (!profile || !profile->isValid()) return false;
  // The smaller size bounds the copy. A profile shorter than the row leaves the remaining pixels
  // as they came in.
  std::memcpy(pixels.data(), profile->elevations().data(),
              std::min(pixels.size(), profile->elevations().size_bytes()));
  return true;
}
