/*
 * Describes the DTED codec to the shared CodecBase and declares its entry points. The base
 * receives this class as its template argument and can read the static facts from it, while the
 * methods here cover property lookup, recognition and opening. The free function at the end
 * supplies the codec's version object.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// Digital terrain elevation data of levels 0, 1 and 2. Read only.
class DtedFormatCodec : public CodecSupport::CodecBase<DtedFormatCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,DtedFormatCodec,ORVIBUILDMASTER",
      .extensions = "dt0 dt1 dt2",
      .extensionTexts = {20103, 20104, 20105},
      .nameText = 20100,
      .descriptionText = 20101,
      .copyrightText = 20102,
      .features = CodecSupport::mask(Feature2, Feature3),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::TransparencyProperty,
                             Orvi::FormatCodecPropertyInterface::CorrelationProperty,
                             Orvi::FormatCodecPropertyInterface::SampleFormatProperty),
      .organization = FileSet,
  };

  // The result is made with new and belongs to the caller. Its getFrame() runs isDecodableFile()
  // once more.
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

class DtedFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

// C linkage keeps the name unmangled, so it can be looked up as written.
extern "C" Orvi::FormatCodecApiVersionInterface const* dtedApiVersion();
