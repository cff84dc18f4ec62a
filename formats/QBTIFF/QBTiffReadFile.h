#pragma once

#include <memory>

#include "formats/common/ReadFileBase.h"
#include "formats/TIFF/TiffFrameTable.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"

class QBTiffFormatCodec;

/// An open file: a frame for each band of the directories at its start. Copies share it
/// as those of TIFF files do.
class QBTiffReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Without frames when the file can't be opened.
  QBTiffReadFile(QBTiffFormatCodec const& codec, Orvi::FileSpecifier const& file,
                 Orvi::FindFileInterface* finder);

  /// Whether the bands of a directory are frames.
  static bool isReadableDirectory(TiffLayout const& layout);

  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  /// The directories are those of this file, also when another is saved over it.
  std::shared_ptr<FormatStreamIo const> opened_;
  std::shared_ptr<TiffFrameTable const> frames_;
};

/// One band.
class QBTiffReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// The handle stands on the band's directory, whose layout is given, and stays there.
  QBTiffReadFileFrame(Orvi::FileSpecifier const& file, std::unique_ptr<TiffHandle> handle,
                      TiffLayout const& layout, int directory, int band);

  bool isSupportedAccessMethod(AccessMethod method) const override;
  /// The number of the band's directory.
  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  Orvi::FileSpecifier file_;
  std::unique_ptr<TiffHandle> handle_;
  TiffLayout layout_;  // of the band
  int directory_;
  int band_;
};
