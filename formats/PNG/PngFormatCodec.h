#pragma once

#include <cstdint>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// Portable Network Graphics: every kind is read, with at most 8 bits a sample; bitonal,
/// grey, paletted and RGB images are written.
class PngFormatCodec : public CodecSupport::CodecBase<PngFormatCodec>,
                       public Orvi::ImageFormatCodecStreamingInterface {
  using Property = Orvi::FormatCodecPropertyInterface;

 public:
  /// The properties that only this format has.
  enum PngIdentifier : std::int32_t {
    Gamma = 0,
    Scale = 1,
    PageOffset = 2,
    SRGB = 3,
    Histogram = 4,
    GraySignificantBits = 5,
    AuthorText = 6,
    DescriptionText = 7,
    CopyrightText = 8,
    CreationTimeText = 9,
    SoftwareText = 10,
    DisclaimerText = 11,
    WarningText = 12,
    SourceText = 13,
    CommentText = 14,
    TitleText = 15,
    Interlacing = 16,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,PngFormatCodec,ORVIBUILDMASTER",
      .extensions = "png",
      .extensionTexts = {11102},
      .nameText = 11100,
      .descriptionText = 11101,
      .features = CodecSupport::mask(Feature0, DataStreams),
      .properties =
          CodecSupport::mask(Property::CompressionProperty, Property::DensityProperty,
                             Property::TransparencyProperty,
                             Property::CorrelationProperty, Property::ColorProperty),
      .capability = CanRead | CanWrite,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isSupportedProperty(Property::PropertyIdentifier identifier,
                           Orvi::StringBuffer* name) const override;
  void getCopyrightText(Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  using CodecBase::openImage;
  using CodecBase::writeImage;
  Orvi::WriteImageFileInterface* writeImage() const override;
  virtual bool isSupportedProperty(PngIdentifier identifier) const;
  virtual bool getPngPropertyName(PngIdentifier identifier,
                                  Orvi::StringBuffer& name) const;
  /// The stream is open for reading. It is closed with the image.
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  /// The stream is open for writing. It is closed when the write ends.
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
};

class PngFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* pngApiVersion();
