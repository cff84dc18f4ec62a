#pragma once

#include <cstdint>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// JPEG files of 8 bits a sample, sequential and progressive. Grey and RGB are read and
/// written; CMYK is read as RGB.
class JfifFormatCodec : public CodecSupport::CodecBase<JfifFormatCodec>,
                        public Orvi::ImageFormatCodecStreamingInterface {
  using Property = Orvi::FormatCodecPropertyInterface;

 public:
  /// The properties that only this format has.
  enum JfifPropertyIdentifier : std::int32_t { Comment = 0, ProgressiveOutput = 1 };

  /// The description of a property follows its name.
  enum Text : unsigned int {
    NameText = 7100,
    DescriptionText = 7101,
    NoticeText = 7102,
    ExtensionText = 7103,
    DensityText = 7104,
    CommentText = 7106,
    ProgressiveText = 7108,
    QualityText = 7110,
    LongExtensionText = 7112,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,JfifFormatCodec,ORVIBUILDMASTER",
      .extensions = "jpg",
      .extensionTexts = {ExtensionText, LongExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature1, DataStreams),
      .properties =
          CodecSupport::mask(Property::CompressionProperty, Property::DensityProperty,
                             Property::CorrelationProperty),
      .capability = CanRead | CanWrite,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isSupportedProperty(Property::PropertyIdentifier identifier,
                           Orvi::StringBuffer* name) const override;
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  using CodecBase::openImage;
  using CodecBase::writeImage;
  Orvi::WriteImageFileInterface* writeImage() const override;
  virtual bool getJfifPropertyName(JfifPropertyIdentifier identifier,
                                   Orvi::StringBuffer& name) const;
  /// The stream is open for reading, and stays so.
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  /// The stream is open for writing. It is closed when the write ends.
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
};

class JfifFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* jfifApiVersion();
