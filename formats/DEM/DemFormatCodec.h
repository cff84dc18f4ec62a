#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"
#include "formats/DEM/DemProperty.h"

/// USGS digital elevation models: read as float elevations and an overview in grey,
/// written from float elevations.
class DemFormatCodec : public CodecSupport::CodecBase<DemFormatCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,DemFormatCodec,ORVIBUILDMASTER",
      .extensions = "dem",
      .extensionTexts = {19103},
      .nameText = 19100,
      .descriptionText = 19101,
      .copyrightText = 19102,
      .features = CodecSupport::mask(Feature0, Feature2, Feature3, Feature5),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::AssociationProperty,
                             Orvi::FormatCodecPropertyInterface::TransparencyProperty),
      .capability = CanRead | CanWrite,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  /// Walks the whole file: its size follows from where its profiles begin.
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  Orvi::WriteImageFileInterface* writeImage() const override;
  /// False for what is no value of the header.
  virtual bool getDemPropertyName(DemProperty::DemPropertyId id,
                                  Orvi::StringBuffer& name) const;
};

class DemFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* demApiVersion();
