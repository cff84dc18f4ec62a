/*
 * Gives access to the single frame of an HDR file. The constructor parses the header once; the
 * loader that keeps it is copied into the frame and from there into each row iterator.
 */
#include "formats/HDR/HDRReadFile.h"

#include <climits>
#include <utility>

#include "formats/HDR/HDRProperties.h"
#include "formats/HDR/HDRRowIterator.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

HDRReadFile::HDRReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file)
    : ReadFileBase(codec, file) {
  // A failure isn't reported here: it leaves the size at 0, for which getFrame returns null.
  loader_.Initialize(file);
}

Orvi::ReadImageFileFrameInterface* HDRReadFile::getFrame(int index) {
  // A pixel becomes 16 bytes of floats, so more than 134217727 columns would overflow the int that
  // holds the bytes of a row.
  if (index != 0 || loader_.Height() < 1 || loader_.Width() < 1 ||
      loader_.Width() > INT_MAX / HDRRowIterator::pixelBytes)
    return nullptr;
  return new HDRReadFileFrame(loader_);
}

HDRReadFileFrame::HDRReadFileFrame(HDR::HDRLoader const& loader) : loader_(loader) {
  // Of a pixel's 128 bits, 96 carry colour: three floats of 32 bits, before a fourth that is 1.
  format_ = {.rows = loader.Height(),
             .columns = loader.Width(),
             .model = DataModelAttributes::TypeRgb32f,
             .bitsPerPixel = DataModelAttributes::Bits128,
             .bitsUsed = 96,
             .dataType = DataModelAttributes::DataFloat};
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
