#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// TIFF and GeoTIFF.
class TiffFormatCodec : public CodecSupport::CodecBase<TiffFormatCodec>,
                        public Orvi::ImageFormatCodecStreamingInterface {
 public:
  /// The properties that only this format has.
  enum TiffId : std::int32_t {
    FrameworkId = 0,  ///< a property with an identifier of the framework
    ByteOrderId = 1,
    PhotometricInterpretationId = 2,
    ArtistId = 3,
    CopyrightId = 4,
    DateTimeId = 5,
    FillOrderId = 6,
    GrayResponseCurveId = 7,
    HostComputerId = 8,
    ImageDescriptionId = 9,
    MakeId = 10,
    ModelId = 11,
    SoftwareId = 12,
    CompressionId = 13,
    PrivateTagId = 14,
    SampleRangeId = 15,
    PageInformationId = 16,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,5,116,0,4,TiffFormatCodec,ORVIBUILDMASTER",
      .extensions = "tif",
      .extensionTexts = {14103, 14104},
      .nameText = 14100,
      .descriptionText = 14101,
      .copyrightText = 14102,
      .features = CodecSupport::mask(0, 1, 2, 3, 4, 5, 6),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CompressionProperty,
                             Orvi::FormatCodecPropertyInterface::DensityProperty,
                             Orvi::FormatCodecPropertyInterface::DataOrganizationProperty,
                             Orvi::FormatCodecPropertyInterface::AssociationProperty,
                             Orvi::FormatCodecPropertyInterface::TransparencyProperty),
      .capability = CanRead | CanWrite,
  };

  /// `patentedEncoding`: 0 without LZW, 1 reads it, 2 writes it too.
  explicit TiffFormatCodec(int patentedEncoding);

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface& finder) const override;
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  using CodecBase::openImage;
  using CodecBase::writeImage;
  Orvi::WriteImageFileInterface* writeImage() const override;

  virtual bool getTiffPropertyName(TiffId id, Orvi::StringBuffer& name) const;
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  /// Null: the format is written to files only.
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
  /// What the constructor was given.
  virtual int patentedEncodingEnabled() const;

  bool isLzwReadable() const { return isLzwReadable_; }
  bool getPrivateTagName(unsigned short tag, Orvi::StringBuffer& name) const;
  /// The folder of the EPSG tables, for the whole process; empty at first.
  void setPathToCsvFiles(Orvi::StringBuffer const& folder);
  void getPathToCsvFiles(Orvi::StringBuffer& folder) const;
  /// What a writer puts into the Software tag whose directories of several samples aren't
  /// read, because it stores them in a way of its own. Empty: there is none. It is set
  /// before files are opened.
  void setForeignWriter(std::string_view marker) { foreignWriter_ = marker; }
  std::string const& foreignWriter() const { return foreignWriter_; }

 private:
  bool isLzwReadable_;
  bool isLzwWritable_;
  std::string foreignWriter_;
};

class TiffFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* tiffApiVersion();
