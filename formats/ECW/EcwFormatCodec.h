/*
 * Describes the ECW codec to the shared CodecBase and declares how files are recognised and
 * opened. The base takes this class as its template argument and can read the static facts from
 * it. A name never identifies a file here, so recognition rests on isDecodableFile(), which tries
 * to open a view of it.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// ECW files, read in any region at any smaller size where their decoding library is
/// installed. Without it they are of no known format.
class EcwFormatCodec : public CodecSupport::CodecBase<EcwFormatCodec> {
 public:
  // The facts below refer to these ids by name, except the two for the correlation.
  enum Text : unsigned int {
    NameText = 2100,
    DescriptionText = 2101,
    ExtensionText = 2102,
    NoticeText = 2103,
    CorrelationText = 2104,
    CorrelationDescriptionText = 2105,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,EcwFormatCodec,ORVIBUILDMASTER",
      .extensions = "ecw",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature1),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  // Refuses every name, even one with the extension listed above.
  bool isValidFileName(Orvi::FileSpecifier const&) const override { return false; }
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

class EcwFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* ecwApiVersion();
