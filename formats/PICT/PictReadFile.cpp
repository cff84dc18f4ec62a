/*
 * Presents a PICT file as an image file with a single frame. getFrame builds a PictReader, and the
 * frame keeps it and derives its format from it. Row iterators then borrow that reader and have it
 * compose one row at a time.
 */
#include "formats/PICT/PictReadFile.h"

#include <memory>

#include "formats/PICT/PictFormatCodec.h"

using Orvi::DataModelAttributes;

PictReadFile::PictReadFile(PictFormatCodec const& codec, Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {}

Orvi::ReadImageFileFrameInterface* PictReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  PictReader reader(file_);
  // A picture that can't be shown gives null, just like an index that doesn't exist.
  if (!reader.isValid()) return nullptr;
  return withSideFiles(std::make_unique<PictReadFileFrame>(std::move(reader)));
}

PictReadFileFrame::PictReadFileFrame(PictReader reader) : reader_(std::move(reader)) {
  reader_.getDimensions(format_.rows, format_.columns);
  format_.bitsUsed = reader_.bitsPerPixel();
  // Follows the reader's choice, as the iterator does too, so the declared format and the bytes of
  // a row agree.
  if (format_.bitsUsed == 8) {
    format_.model = DataModelAttributes::TypeRgbPalette;
    format_.palette = reader_.getPalette();
  } else {
    format_.model = DataModelAttributes::TypeRgb;
    // 24 bits carry colour, but readRow writes four bytes for each pixel, the last being 255.
    format_.bitsPerPixel = DataModelAttributes::Bits32;
  }
}

// The sole frame calls itself 1, though getFrame takes it as 0.
int PictReadFileFrame::index() const { return 1; }

void PictReadFileFrame::getPaletteEntries(int count, unsigned char* entries) {
  if (count <= numPaletteEntries()) ReadFrameBase::getPaletteEntries(count, entries);
}

// The iterator refers to this frame's reader, so the frame has to outlive it.
Orvi::RowIteratorInterface* PictReadFileFrame::getRowIterator() {
  return new PictRowIterator(reader_, format_.rows, format_.columns);
}

Orvi::FormatCodecPropertySetIterator* PictReadFileFrame::newPropertySetIterator() {
  return withSideFiles(std::make_unique<Orvi::FormatCodecPropertySetIterator>());
}

// A row of 100 columns takes 100 bytes as indexes and 400 as colours.
PictRowIterator::PictRowIterator(PictReader const& reader, int rows, int columns)
    : RowIteratorBase(rows, columns, reader.bitsPerPixel() == 8 ? columns : 4 * columns),
      reader_(reader) {}

void PictRowIterator::getRow(Orvi::DataBuffer* row) {
  // The buffer must hold rowBytes_ bytes; the row number is that of the base class.
  reader_.readRow(currentRow_, std::span(row->dataPtr(), rowBytes_));
}
