#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// Bitonal drawings in strips of Group 4 codes. A directory at the end of a file tells
/// where they are, and may add the drawing's place and raster edits.
class Ig4FormatCodec : public CodecSupport::CodecBase<Ig4FormatCodec> {
 public:
  enum Ig4PropertyId : std::int32_t {
    ForegroundColorId = 1,
    RasterEditsId = 2,
    RectangleEditId = 3,
    PolygonEditId = 4,
    CircleEditId = 5,
    DonutEditId = 6,
    ArcEditId = 7,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,Ig4FormatCodec,ORVIBUILDMASTER",
      .extensions = "ig4",
      .extensionTexts = {6103},
      .nameText = 6100,
      .descriptionText = 6101,
      .copyrightText = 6102,
      .features = CodecSupport::mask(Feature0),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
  };

  /// False for what is no id.
  bool getIg4PropertyName(Ig4PropertyId id, Orvi::StringBuffer& name) const;
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isValidFileName(Orvi::FileSpecifier const&) const override { return false; }
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

class Ig4FormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* ig4ApiVersion();
