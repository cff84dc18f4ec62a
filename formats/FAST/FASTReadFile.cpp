/*
 * Opens a product from its header or one of its band files and hands out its bands as frames of
 * 8-bit grey rows. The constructor finds the header and builds the data set, which then answers
 * for frame counts, file names and dimensions. Frames and their row iterators keep pointers into
 * that data set, so the read file must outlive them.
 */
#include "formats/FAST/FASTReadFile.h"

#include "core/base/ORVIException.h"
#include "formats/FAST/FASTFormatCodec.h"
#include "formats/FAST/FASTPropertySetIterator.h"
#include "formats/FAST/FASTRowIterator.h"

using Orvi::FileSpecifier;

namespace {

[[noreturn]] void failToOpen() {
  throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("This frame can't be opened."));
}

// Runs in the initializer list because `dataSet_` is const; a missing header therefore throws
// before the object exists.
FASTDataSet dataSetOf(FASTFormatCodec const& codec, FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) {
  FileSpecifier header;
  int kind = 0;
  if (!codec.FindFASTHeaderFile(file, header, kind, finder)) failToOpen();
  return {codec, header, static_cast<FASTDataSet::DataSetType>(kind), finder};
}

}  // namespace

FASTReadFile::FASTReadFile(FASTFormatCodec const& codec, FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file), dataSet_(dataSetOf(codec, file, finder)) {
  if (dataSet_.isDecodable() != Orvi::ImageFormatCodec::Decodable) failToOpen();
}

int FASTReadFile::numFilesInClosureSet() const { return 1 + numFrames(); }

// The header takes index 0, which shifts the frames by one: with 3 frames, index 3 gives the file
// of frame 2 and index 4 an empty path.
FileSpecifier FASTReadFile::getClosureSetMember(int index) const {
  if (index < 0 || index > numFrames()) return FileSpecifier::forPath("");
  return index == 0 ? dataSet_.headerFile() : dataSet_.getFrame(index - 1)->foundFile;
}

int FASTReadFile::numFrames() const { return dataSet_.getNumFrames(); }

Orvi::ReadImageFileFrameInterface* FASTReadFile::getFrame(int index) {
  if (index < 0 || index >= numFrames()) return nullptr;
  AdmHeader::_FASTBand const* const band = dataSet_.getFrame(index);
  return CodecSupport::unlessThrown(
      [&] { return new FASTReadFileFrame(band->foundFile, &dataSet_, band, index); });
}

FASTReadFileFrame::FASTReadFileFrame(FileSpecifier const& bandFile,
                                     FASTDataSet const* dataSet,
                                     AdmHeader::_FASTBand const* band, int index)
    : file_(FASTFileIO::FileOpen(bandFile)),
      bandFile_(bandFile),
      dataSet_(dataSet),
      band_(band),
      index_(index) {
  // Checked before the dimensions are asked for, so no frame exists without an open file.
  if (!file_) failToOpen();
  dataSet_->dimensions(index_, format_.rows, format_.columns);
  format_.model = Orvi::DataModelAttributes::TypeRgbGray;
  format_.bitsUsed = 8;
}

int FASTReadFileFrame::index() const { return index_; }

Orvi::RowIteratorInterface* FASTReadFileFrame::getRowIterator() {
  // Rows have one byte per pixel and no padding, so the column count also serves as the row's byte
  // count. The iterator borrows the handle and must not outlive this frame.
  return new FASTRowIterator_8_8(file_.get(), dataSet_, band_, format_.rows,
                                 format_.columns, format_.columns);
}

Orvi::FormatCodecPropertySetIterator* FASTReadFileFrame::newPropertySetIterator() {
  return FASTPropertySetIterator::createIterator(bandFile_, dataSet_, index_);
}
