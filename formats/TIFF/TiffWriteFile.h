#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/FormatCodecPropertySetIterator.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/codec/WriteDataTypeInterface.h"
#include "core/codec/WriteImageFileFrameInterface.h"
#include "core/codec/WriteImageFileInterface.h"
#include "formats/common/CodecSupport.h"
#include "formats/TIFF/TiffOutput.h"

class TiffDataOrganization;
class TiffFormatCodec;
class TiffPrepareRow;
class TiffProperty;

/// A page of a TIFF file. Its tags go to the file as they are set, so that it can be
/// written once, and only until the next one is asked for.
class TiffWriteFileFrame : public Orvi::WriteImageFileFrameInterface,
                           public Orvi::WriteDataTypeInterface {
 public:
  /// `sideFiles` are those that the output can have.
  TiffWriteFileFrame(TiffFormatCodec const& codec, std::shared_ptr<TiffOutput> output,
                     int page, CodecSupport::SideFiles sideFiles);
  ~TiffWriteFileFrame() override;

  bool setDimensions(int rows, int columns) override;
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;
  bool requiredPropertiesSet() const override;
  bool setDataType(Orvi::DataModelAttributes::DataType type) override;

  bool isPageOf(TiffOutput const& output) const;
  /// False when `rows` don't suit the frame, don't come, or don't reach the file.
  bool writeRows(Orvi::RowIteratorInterface& rows);
  void writeSideFiles();

 private:
  bool isRgb() const { return model_ == Orvi::DataModelAttributes::TypeRgb; }
  bool isPageOpen() const { return output_->isAt(page_); }
  int bitsPerSample() const;
  int samplesPerPixel() const;
  int sampleFormat() const;
  /// Of the greatest sample, as readers see it.
  int greatestBits() const;
  bool isLzwAllowed() const;
  bool isJpeg() const;
  /// Sets the tags that follow from the pixels, once.
  void setParameters();
  void setRange();
  bool setColorMap();
  /// What the frame can't have is left out.
  void setTags(TiffProperty const& property);
  bool setCorrelation(Orvi::FormatCodecCorrelation const& correlation);
  void setLayout();
  std::vector<std::unique_ptr<TiffPrepareRow>> preparations() const;

  TiffFormatCodec const& codec_;
  std::shared_ptr<TiffOutput> output_;
  int page_;
  int height_ = 0;
  int width_ = 0;
  int bitsPerPixel_ = 0;
  int bitsUsed_ = 0;
  int numPaletteEntries_ = 0;
  std::vector<std::uint8_t> palette_;
  bool hasAlpha_ = false;  // by a property
  Orvi::DataModelAttributes::DataModelType model_ = Orvi::DataModelAttributes::TypeData;
  Orvi::DataModelAttributes::DataType dataType_ =
      Orvi::DataModelAttributes::DataUnspecified;
  bool areParametersSet_ = false;
  /// Written last: libtiff can't take tiles back.
  std::unique_ptr<TiffDataOrganization> organization_;
  CodecSupport::SideFiles sideFiles_;
  /// To write beside the image.
  std::optional<Orvi::FormatCodecPropertySetIterator> correlations_{std::in_place};
};

class TiffWriteFile : public Orvi::WriteImageFileInterface {
 public:
  explicit TiffWriteFile(TiffFormatCodec const& codec);

  /// Null without an output. Drops a frame that wasn't written.
  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  Orvi::ImageFormatCodec const* formatCodec() const override;
  /// A file that has the name stays until a frame is written.
  bool setFileName(Orvi::FileSpecifier const& file) override;
  Orvi::FileSpecifier const& fileName() const override;
  int numFilesInClosureSet() override;
  Orvi::FileSpecifier getClosureSetMember(int index) override;
  /// The number of frames in the file, which has grown when this one was written.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  TiffFormatCodec const& codec_;
  Orvi::FileSpecifier file_;
  std::shared_ptr<TiffOutput> output_;
  int framesWritten_ = 0;
};
