/*
 * Declares the codec and the C function that returns its version object. The constant facts tell
 * CodecBase the codec's names, extension and abilities, while the overrides answer for a single
 * file or picture. The text numbers tie the facts and the properties to the text table, so a
 * change here has to be matched there.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// JPEG 2000: JP2 files and bare code streams are read in 8-bit grey or colour, any
/// region at any smaller size; JP2 files are written.
class Jpeg2000FormatCodec : public CodecSupport::CodecBase<Jpeg2000FormatCodec> {
 public:
  // 17102 and 17103 are in use as plain numbers, in the facts and in the text table, so no new
  // name may take them. The four compression types take up 17121 to 17128.
  enum Text : unsigned int {
    NameText = 17100,
    DescriptionText = 17101,
    NoticeText = 17110,
    CorrelationText = 17111,
    CorrelationDescriptionText = 17112,
    CompressionText = 17113,
    CompressionDescriptionText = 17114,
    UnknownDatumText = 17115,
    UnknownProjectionText = 17116,
    DatumText = 17117,
    ProjectionText = 17118,
    /// The name and the description of each follow in turn.
    FirstCompressionTypeText = 17121,
  };

  // ReservedProperty is the identifier that the datum and projection properties carry.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,Jpeg2000FormatCodec,ORVIBUILDMASTER",
      .extensions = "jp2",
      .extensionTexts = {17102, 17103},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature0, Feature1),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::ReservedProperty,
                             Orvi::FormatCodecPropertyInterface::CompressionProperty,
                             Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .capability = CanRead | CanWrite,
  };

  Jpeg2000FormatCodec();

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  Orvi::WriteImageFileInterface* writeImage() const override;
  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface& finder) const override;
};

class Jpeg2000FormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

// C linkage keeps the name unmangled, so it can be looked up as it stands. The caller doesn't own
// the result.
extern "C" Orvi::FormatCodecApiVersionInterface const* jpeg2000ApiVersion();
