#pragma once

#include <cstdint>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// USGS digital orthophoto quadrangles with a keyword header. Read only.
class DoqFormatCodec : public CodecSupport::CodecBase<DoqFormatCodec> {
 public:
  enum DoqPropertyId : std::int32_t {
    NoDoqProperty = 0,
    Quadrangle = 1,
    PrimaryDatum = 2,
    SecondaryDatum = 3,
    Nations = 4,
    States = 5,
    Accuracy = 6,
    ImageSource = 7,
    SourceImages = 8,
    SourceDEMDate = 9,
    Agency = 10,
    Producer = 11,
    ProductionSystem = 12,
    StandardVersion = 13,
    MetadataDate = 14,
    ProductionDate = 15,
    CoordinateSystem = 16,
    CoordinateZone = 17,
    /// A part of a compound property.
    Member = 18,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,DoqFormatCodec,ORVIBUILDMASTER",
      // Files named after their quadrant are found by their content.
      .extensions = "doq",
      .extensionTexts = {16103, 16104, 16105, 16106, 16107},
      .nameText = 16100,
      .descriptionText = 16101,
      .copyrightText = 16102,
      .features = CodecSupport::mask(Feature0, Feature2, Feature3),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CompressionProperty,
                             Orvi::FormatCodecPropertyInterface::DensityProperty,
                             Orvi::FormatCodecPropertyInterface::DataOrganizationProperty,
                             Orvi::FormatCodecPropertyInterface::AssociationProperty,
                             Orvi::FormatCodecPropertyInterface::TransparencyProperty),
  };

  /// Throws when the file can't be opened.
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  /// Judges the header alone: damage shows when rows are read.
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  virtual bool getDoqPropertyName(DoqPropertyId id, Orvi::StringBuffer& name) const;
};

class DoqFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* doqApiVersion();
