/*
 * Opens a PSD document and offers its merged image as the single frame. The header decides the
 * frame's model and bits, and later whether `getRowIterator` can deliver rows. File, frame and
 * iterator share the document, so a frame can outlive the file object it came from.
 */
#include "formats/PSD/PsdReadFile.h"

#include <climits>
#include <utility>

#include "core/model/DataModel.h"
#include "formats/PSD/libPSD/libPSD.h"
#include "formats/PSD/PsdRowIterator.h"

using tenv::libPSD::PSDFile;
using tenv::libPSD::PSDFileMeta;

namespace {

using Model = Orvi::DataModelAttributes;

bool hasColourChannels(PSDFileMeta::Header const& header) { return header.channels >= 3; }

Model::DataModelType modelOf(PSDFileMeta::Header const& header) {
  bool const isDeep = header.depth == 16;
  switch (header.colorMode) {
    case PSDFileMeta::GreyMode:
      return isDeep ? Model::TypeRgbGray16i : Model::TypeRgbGray;
    case PSDFileMeta::RgbMode:
      return isDeep ? Model::TypeRgb16i : Model::TypeRgb;
    default:
      return Model::TypeData;
  }
}

// Colour pixels have four samples even if the document has three channels: 8-bit RGB takes 32
// bits, 16-bit RGB 64.
Model::BitsPerPixel bitsOf(PSDFileMeta::Header const& header) {
  bool const isColour = hasColourChannels(header);
  if (header.depth == 1) return isColour ? Model::Bits8 : Model::Bits1;
  if (header.depth == 8) return isColour ? Model::Bits32 : Model::Bits8;
  return isColour ? Model::Bits64 : Model::Bits16;
}

}  // namespace

PsdReadFile::PsdReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file)
    : ReadFileBase(codec, file),
      document_(tenv::libPSD::PSDOpen(file, false), tenv::libPSD::PSDClose) {}

Orvi::ReadImageFileFrameInterface* PsdReadFile::getFrame(int index) {
  if (index != 0 || !document_) return nullptr;
  PSDFileMeta::Header const& header = document_->meta().header;
  // The header's lengths are unsigned, but the frame keeps them as `int`. Zero and anything above
  // `INT_MAX` give no frame.
  for (std::uint32_t const length : {header.height, header.width})
    if (length < 1 || length > INT_MAX) return nullptr;
  return new PsdReadFileFrame(document_);
}

PsdReadFileFrame::PsdReadFileFrame(std::shared_ptr<PSDFile> document)
    : document_(std::move(document)) {
  PSDFileMeta const& meta = document_->meta();
  format_ = {.rows = static_cast<int>(meta.header.height),
             .columns = static_cast<int>(meta.header.width),
             .model = modelOf(meta.header),
             .bitsPerPixel = bitsOf(meta.header),
             .bitsUsed = Orvi::DataModel::bitsPerPixel(bitsOf(meta.header))};
}

Orvi::RowIteratorInterface* PsdReadFileFrame::getRowIterator() {
  PSDFileMeta::Header const& header = document_->meta().header;
  bool const isColour = hasColourChannels(header);
  // Mode and channel count must agree. Grey with three channels or RGB with two gets no rows, nor
  // does another mode, though its frame still describes it as `TypeData`.
  if (header.depth == 1 ||
      header.colorMode != (isColour ? PSDFileMeta::RgbMode : PSDFileMeta::GreyMode))
    return nullptr;
  PsdRowIterator::Source const source{document_,
                                      format_.rows,
                                      format_.columns,
                                      header.depth,
                                      PsdRowIterator::mergedImage,
                                      header.channels};
  // This has to come before an iterator is made, because its constructor computes the row size as
  // an `int`.
  if (!PsdRowIterator::validate(source, isColour ? 4 : 1)) return nullptr;
  if (isColour) return new PsdRowIterator24_32(source);
  return new PsdRowIterator_GrayScale(source);
}

Orvi::FormatCodecPropertySetIterator* PsdReadFileFrame::newPropertySetIterator() {
  return nullptr;
}
