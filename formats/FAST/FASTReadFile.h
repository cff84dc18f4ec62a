#pragma once

#include "formats/common/read/RawRaster.h"
#include "formats/FAST/FASTDataSet.h"
#include "formats/FAST/FASTFileIO.h"

/// The bands of one header, each a frame, with the files that were found at its opening.
class FASTReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Of the header or one of its band files. Throws unless the product is decodable.
  FASTReadFile(FASTFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder = nullptr);

  int numFilesInClosureSet() const override;
  /// The header, then the file of each frame.
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  FASTDataSet const dataSet_;
};

class FASTReadFileFrame : public CodecSupport::RawFrameBase {
 public:
  /// Data set and band stay the caller's. Throws when the file can't be opened.
  FASTReadFileFrame(Orvi::FileSpecifier const& bandFile, FASTDataSet const* dataSet,
                    AdmHeader::_FASTBand const* band, int index);

  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  FASTFileIO::Handle const file_;
  Orvi::FileSpecifier const bandFile_;
  FASTDataSet const* const dataSet_;
  AdmHeader::_FASTBand const* const band_;
  int const index_;
};
