#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"
#include "formats/TIFF/TiffFormatCodec.h"

/// Multi-band TIFF files as satellites deliver them: uncompressed samples, each band in
/// strips of its own, with a list of the bands as description. Every band is a frame.
class QBTiffFormatCodec : public CodecSupport::CodecBase<QBTiffFormatCodec> {
 public:
  using TiffId = TiffFormatCodec::TiffId;
  using Property = Orvi::FormatCodecPropertyInterface;

  /// What its texts are numbered above those of the TIFF codec.
  static constexpr unsigned int textsAfterTiff = 9000;

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,5,116,0,4,QBTiffFormatCodec,ORVIBUILDMASTER",
      .extensions = "",  // files are known by their content only
      .extensionTexts = {23103, 23104},
      .nameText = 23100,
      .descriptionText = 23101,
      .copyrightText = 23102,
      .features = CodecSupport::mask(0, 1, 2, 3, 4, 5),
      .properties = CodecSupport::mask(
          Property::CompressionProperty, Property::DensityProperty,
          Property::DataOrganizationProperty, Property::AssociationProperty,
          Property::TransparencyProperty),
  };

  QBTiffFormatCodec();

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface& finder) const override;
  bool isSupportedProperty(Property::PropertyIdentifier identifier,
                           Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;

  virtual bool getTiffPropertyName(TiffId id, Orvi::StringBuffer& name) const;

  bool getPrivateTagName(unsigned short tag, Orvi::StringBuffer& name) const;
  /// The folder of the EPSG tables, for the whole process; empty at first.
  static void setPathToCsvFiles(Orvi::StringBuffer const& folder);
  static void getPathToCsvFiles(Orvi::StringBuffer& folder);
};

class QBTiffFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* QBTiffApiVersion();
