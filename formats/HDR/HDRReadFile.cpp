#include "formats/HDR/HDRReadFile.h"

#include <climits>
#include <utility>

#include "formats/HDR/HDRProperties.h"
#include "formats/HDR/HDRRowIterator.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

HDRReadFile::HDRReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file,
                         CodecSupport::SideFiles sideFiles)
    : ReadFileBase(codec, file), sideFiles_(std::move(sideFiles)) {
  loader_.Initialize(file);
}

Orvi::ReadImageFileFrameInterface* HDRReadFile::getFrame(int index) {
  if (index != 0 || loader_.Height() < 1 || loader_.Width() < 1 ||
      loader_.Width() > INT_MAX / HDRRowIterator::pixelBytes)
    return nullptr;
  return new HDRReadFileFrame(loader_, sideFiles_.get());
}

HDRReadFileFrame::HDRReadFileFrame(HDR::HDRLoader const& loader,
                                   CodecSupport::PropertyList* sideFiles)
    : loader_(loader) {
  format_ = {.rows = loader.Height(),
             .columns = loader.Width(),
             .model = DataModelAttributes::TypeRgb32f,
             .bitsPerPixel = DataModelAttributes::Bits128,
             .bitsUsed = 96,
             .dataType = DataModelAttributes::DataFloat};
  CodecSupport::readSideFiles(sideFiles, format_.rows, format_.columns, {1.0, 1.0},
                              Orvi::FormatCodecCorrelation::NoUnits);
}

Orvi::RowIteratorInterface* HDRReadFileFrame::getRowIterator() {
  return new HDRRowIterator(loader_);
}

Orvi::FormatCodecPropertySetIterator* HDRReadFileFrame::newPropertySetIterator() {
  return nullptr;
}

FormatCodecPropertyInterface* HDRReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier != FormatCodecPropertyInterface::ChannelOrderProperty) return nullptr;
  return new HdrChannelOrderProperty(HdrChannelOrderProperty::RedFirst);
}
