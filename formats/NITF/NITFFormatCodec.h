#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"
#include "formats/NITF/NITFProperty.h"

/// The National Imagery Transmission Format, versions 2.0 and 2.1; read only.
class NITFFormatCodec : public CodecSupport::CodecBase<NITFFormatCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,NITFFormatCodec,ORVIBUILDCHIEF",
      .extensions = "ntf",
      .extensionTexts = {24103},
      .nameText = 24100,
      .descriptionText = 24101,
      .copyrightText = 24102,
      .features = CodecSupport::mask(Feature0, Feature1, Feature2, Feature3, Feature4),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty,
                             Orvi::FormatCodecPropertyInterface::SampleFormatProperty,
                             Orvi::FormatCodecPropertyInterface::VoidDataProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  /// Whether it is a file of this format with an image, readable or not.
  bool isValidFileName(Orvi::FileSpecifier const& file) const override;
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  /// The name by which frames know that property; false for one without.
  virtual bool getNITFPropertyName(NITFProperty::NITFPropertyId id,
                                   Orvi::StringBuffer& name) const;
};

class NITFFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* NITFApiVersion();
