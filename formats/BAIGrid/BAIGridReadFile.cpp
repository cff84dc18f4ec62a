/*
 * Presents a coverage as an image file with a single frame. The file object owns the dataset,
 * while the frame and its row iterators only point to it. A frame fixes its pixel format and
 * copies the palette when it is built; rows are fetched later, through getLine. The dataset holds
 * one row of tiles at a time, so iterators that work on different parts of the same coverage make
 * each other reload tiles.
 */
#include "formats/BAIGrid/BAIGridReadFile.h"

#include "formats/BAIGrid/BAIGridProperties.h"

using Model = Orvi::DataModelAttributes;

namespace {

// The pixel model follows the data type; for 8 bits the presence of a palette decides between
// palette and grey. Height comes before width in FrameFormat.
CodecSupport::FrameFormat formatOf(BAIGridDataset const& coverage) {
  auto const format = [&](Model::DataModelType model, Model::BitsPerPixel bits,
                          Model::DataType type) {
    return CodecSupport::FrameFormat{coverage.getHeight(),
                                     coverage.getWidth(),
                                     model,
                                     bits,
                                     8 * coverage.getCellBytes(),
                                     type};
  };
  switch (coverage.getDataType()) {
    case BAIGridDataset::Float32:
      return format(Model::TypeRgbGray32f, Model::Bits32, Model::DataFloat);
    case BAIGridDataset::Signed32:
      return format(Model::TypeRgbGray32i, Model::Bits32, Model::DataSigned);
    case BAIGridDataset::Signed16:
      return format(Model::TypeRgbGray16i, Model::Bits16, Model::DataSignedGray);
    default:
      return format(
          coverage.getPaletteTable() ? Model::TypeRgbPalette : Model::TypeRgbGray,
          Model::Bits8, Model::DataSigned);
  }
}

}  // namespace

BAIGridReadFile::BAIGridReadFile(Orvi::ImageFormatCodec const& codec,
                                 Orvi::FileSpecifier const& file,
                                 Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), coverage_(file) {}

int BAIGridReadFile::numFilesInClosureSet() const {
  return coverage_.isUsable() ? coverage_.getFileCount() : 0;
}

Orvi::FileSpecifier BAIGridReadFile::getClosureSetMember(int index) const {
  // An unusable coverage counts 0 files, so this test turns away every index for it.
  if (index < 0 || index >= numFilesInClosureSet()) return {};
  return coverage_.getFilePath(index);
}

Orvi::ReadImageFileFrameInterface* BAIGridReadFile::getFrame(int index) {
  if (index != 0 || !coverage_.isUsable()) return nullptr;
  return withSideFiles(std::make_unique<BAIGridReadFileFrame>(&coverage_));
}

BAIGridReadFileFrame::BAIGridReadFileFrame(BAIGridDataset* coverage)
    : coverage_(coverage) {
  format_ = formatOf(*coverage);
  // The model is a palette only if getPaletteTable gave one, so the pointer isn't null here. Each
  // entry takes three bytes: 256 entries make 768.
  if (format_.model == Model::TypeRgbPalette)
    format_.palette.assign(
        coverage->getPaletteTable(),
        coverage->getPaletteTable() + 3 * coverage->getNumberOfPaletteEntries());
}

Orvi::RowIteratorInterface* BAIGridReadFileFrame::getRowIterator() {
  return new BAIGridRowIterator(coverage_);
}

Orvi::FormatCodecPropertySetIterator* BAIGridReadFileFrame::newPropertySetIterator() {
  return withSideFiles(std::make_unique<BAIGridPropertySetIterator>(coverage_));
}

BAIGridRowIterator::BAIGridRowIterator(BAIGridDataset* coverage)
    : GridRowIteratorBase(coverage->getHeight(), coverage->getWidth(),
                          coverage->getCellBytes()),
      coverage_(coverage) {}

bool BAIGridRowIterator::readRow(int row, std::span<std::uint8_t> pixels) {
  // pixels must have room for a whole row, since getLine gets no length. The mark of damage covers
  // the whole row of tiles: one bad tile makes each image row that crosses this row of tiles fail,
  // even where its other tiles could be read.
  coverage_->getLine(row, pixels.data());
  return !coverage_->hasDamagedTile();
}
