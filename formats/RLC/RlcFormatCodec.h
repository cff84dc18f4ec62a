#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// Bitonal drawings as runs of black pixels. A directory at the end of a file may add its
/// place, raster edits, and other such files as further frames.
class RlcFormatCodec : public CodecSupport::CodecBase<RlcFormatCodec>,
                       public Orvi::ImageFormatCodecStreamingInterface {
 public:
  enum RlcPropertyId : std::int32_t {
    ForegroundColorId = 1,
    ImageReferenceId = 2,
    RasterEditsId = 3,
    RectangleEditId = 4,
    PolygonEditId = 5,
    CircleEditId = 6,
    DonutEditId = 7,
    ArcEditId = 8,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,RlcFormatCodec,ORVIBUILDMASTER",
      .extensions = "rlc",
      .extensionTexts = {12103},
      .nameText = 12100,
      .descriptionText = 12101,
      .copyrightText = 12102,
      .features = CodecSupport::mask(Feature0, Feature4),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .organization = FileSet,
  };

  /// False for what is no id.
  bool getRlcPropertyName(RlcPropertyId id, Orvi::StringBuffer& name) const;
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isValidFileName(Orvi::FileSpecifier const&) const override { return false; }
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  using CodecBase::openImage;
  using CodecBase::writeImage;
  /// Its frames have rows, but throw when they are asked for properties.
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  Orvi::WriteImageFileInterface* writeImage(Orvi::DataStreamInterface*) const override {
    return nullptr;
  }
};

class RlcFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* rlcApiVersion();
