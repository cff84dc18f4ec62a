/*
 * Offers a grid file as an image of one frame with 32-bit grey pixels. The read file owns the
 * grid; the frame, its properties and its row iterators work on that one object through pointers.
 * Rows are therefore parsed from the text only when an iterator asks for them.
 */
#include "formats/AAIGrid/AAIGridReadFile.h"

#include "formats/AAIGrid/AAIGridFormatCodec.h"
#include "formats/AAIGrid/AAIGridProperties.h"

using Model = Orvi::DataModelAttributes;

AAIGridReadFile::AAIGridReadFile(AAIGridFormatCodec const& codec,
                                 Orvi::FileSpecifier const& file,
                                 Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), grid_(file) {}

Orvi::ReadImageFileFrameInterface* AAIGridReadFile::getFrame(int index) {
  auto const& codec = static_cast<AAIGridFormatCodec const&>(codec_);
  if (index != 0 || !grid_.isUsable() ||
      codec.isDecodableFile(file_, nullptr) != codec.Decodable)
    return nullptr;
  // The frame gets the address of grid_, so it must not outlive this object.
  return withSideFiles(std::make_unique<AAIGridReadFileFrame>(
      &grid_, codec.isCorrelationUnitsHeuristicEnabled()));
}

AAIGridReadFileFrame::AAIGridReadFileFrame(AAIGridFile* grid, bool guessesUnits)
    : grid_(grid), guessesUnits_(guessesUnits) {
  bool const isFloat = grid->getDataType() == AAIGridFile::FloatCells;
  // The 31 bits of an integer cell leave out its sign.
  format_ = {.rows = grid->getHeight(),
             .columns = grid->getWidth(),
             .model = isFloat ? Model::TypeRgbGray32f : Model::TypeRgbGray32i,
             .bitsPerPixel = Model::Bits32,
             .bitsUsed = isFloat ? 32 : 31,
             .dataType = isFloat ? Model::DataFloat : Model::DataSigned};
}

Orvi::RowIteratorInterface* AAIGridReadFileFrame::getRowIterator() {
  return new AAIGridRowIterator(grid_);
}

Orvi::FormatCodecPropertySetIterator* AAIGridReadFileFrame::newPropertySetIterator() {
  return withSideFiles(
      std::make_unique<AAIGridPropertySetIterator>(grid_, guessesUnits_));
}

// The 4 is the size in bytes of a cell, int or float, as getLine writes it.
AAIGridRowIterator::AAIGridRowIterator(AAIGridFile* grid)
    : GridRowIteratorBase(grid->getHeight(), grid->getWidth(), 4), grid_(grid) {}

bool AAIGridRowIterator::readRow(int row, std::span<std::uint8_t> pixels) {
  // Iterators of one file share the grid's cursor; getLine seeks the row's start each time, so
  // their calls may alternate.
  return grid_->getLine(row, pixels.data());
}
