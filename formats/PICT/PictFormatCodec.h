/*
 * Describes the PICT codec to the shared codec base: its texts, extensions and properties as
 * compile-time facts, and the few operations that are its own. It also declares the C function
 * that hands out the codec's version object.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// The pixel maps and bitmaps in PICT files, read only. Nothing is drawn or scaled.
class PictFormatCodec : public CodecSupport::CodecBase<PictFormatCodec> {
 public:
  // The identifiers under which the texts are loaded; getExtensionText picks between the last two.
  enum Text : unsigned int {
    NameText = 10100,
    DescriptionText = 10101,
    NoticeText = 10102,
    ShortExtensionText = 10103,
    LongExtensionText = 10104,
  };

  // The initializer of a static member sees just the names declared before it, so Text has to stay
  // above.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,PictFormatCodec,ORVIBUILDMASTER",
      .extensions = "pct",
      .extensionTexts = {ShortExtensionText, LongExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature0),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool getExtensionText(int index, Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

// Adds nothing to its base, but gives the codec a type of its own to instantiate.
class PictFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

// C linkage keeps the name unmangled, so it can be found by its plain spelling.
extern "C" Orvi::FormatCodecApiVersionInterface const* pictApiVersion();
