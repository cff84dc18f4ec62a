#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/codec/RowIteratorInterface.h"
#include "core/codec/WriteDataTypeInterface.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/common/WriteFileBase.h"
#include "formats/TIFF/TiffOutput.h"

class GeoTiffCorrelation;
class TiffDataOrganization;
class TiffFormatCodec;
class TiffPrepareRow;
class TiffProperty;

/// A page of a TIFF file. Its tags go to the file as they are set, and once more when the
/// page has to be begun anew.
class TiffWriteFileFrame : public CodecSupport::WriteFrameBase,
                           public Orvi::WriteDataTypeInterface {
 public:
  /// `sideFiles` are those that the output can have.
  TiffWriteFileFrame(TiffFormatCodec const& codec, std::shared_ptr<TiffOutput> output,
                     CodecSupport::SideFiles sideFiles);
  ~TiffWriteFileFrame() override;

  bool setDimensions(int rows, int columns) override;
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setPaletteEntries(unsigned char* entries) override;
  bool setDataType(Orvi::DataModelAttributes::DataType type) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  /// What the frame can't have is taken and left out.
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;

  TiffOutput const* output() const { return output_.get(); }
  int bitsUsed() const { return format_.bitsUsed; }
  /// False when `rows` don't suit the frame, don't come, or don't reach the file.
  bool writeRows(Orvi::RowIteratorInterface& rows);

 private:
  bool isModel(Orvi::DataModelAttributes::DataModelType model) const {
    return format_.model == model;
  }
  /// Whether size and pixels were set, and to what goes together.
  bool isWritable() const;
  int bitsPerSample() const;
  int samplesPerPixel() const;
  int sampleFormat() const;
  /// Of the greatest sample, as readers see it.
  int greatestBits() const;
  // Tags of the open page.
  std::uint16_t compression() const;
  std::uint16_t photometric() const;

  /// Begins the page with all its tags unless it is the one being written. False when it
  /// can't be.
  bool openPage();
  void setPixelTags();
  void setRange();
  void setColorMap();
  /// Also for later pages: the first one has the only world file.
  bool belongsInside(Orvi::FormatCodecCorrelation const& place) const override;
  bool storeInside(Orvi::FormatCodecCorrelation const& place) override;
  void fillIn(Orvi::FormatCodecCorrelation& offered,
              Orvi::FormatCodecCorrelation const& place) const override;
  bool write(Orvi::FormatCodecPropertyInterface const& property);
  void writeTags(TiffProperty const& property);
  void setLayout();
  std::vector<std::unique_ptr<TiffPrepareRow>> preparations() const;

  TiffFormatCodec const& codec_;
  std::shared_ptr<TiffOutput> output_;
  tiff* file_ = nullptr;  // the output's, while the page is open
  int page_ = 0;
  int bitsPerPixel_ = 0;
  bool hasAlpha_ = false;  // by a property
  std::vector<CodecSupport::Property> properties_;
  std::unique_ptr<GeoTiffCorrelation> place_;  // that the page itself tells
  /// Written last: libtiff can't take tiles back.
  std::unique_ptr<TiffDataOrganization> organization_;
};

class TiffWriteFile : public CodecSupport::WriteFileBase {
 public:
  explicit TiffWriteFile(TiffFormatCodec const& codec);

  /// Null without an output.
  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  /// A file that has the name stays until a frame is written.
  bool setFileName(Orvi::FileSpecifier const& file) override;
  /// The number of frames in the file, which has grown when this one was written.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  std::shared_ptr<TiffOutput> output_;
  int framesWritten_ = 0;
};
