/*
 * Describes the codec for Radiance pictures: constant facts that hold for the whole format, and
 * methods that deal with single files.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// Radiance pictures, read as float red, green and blue.
class HDRFormatCodec : public CodecSupport::CodecBase<HDRFormatCodec> {
 public:
  // Keys of the entries in the codec's text table; a value added here needs an entry there.
  enum Text : unsigned int {
    ExtensionText = 29100,
    SecondExtensionText = 29101,
    NameText = 29102,
    DescriptionText = 29103,
    CopyrightText = 29104,
    ChannelOrderText = 29105,
    ChannelOrderDescriptionText = 29106,
  };

  // The one property claimed here is also the one identifier that a frame's getProperty answers.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,HDRFormatCodec,ORVIBUILDMASTER",
      .extensions = "hdr",
      .extensionTexts = {ExtensionText, SecondExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = CopyrightText,
      .features = CodecSupport::mask(Feature2),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::ChannelOrderProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  /// Leaves the text alone for an index out of range.
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override;
  // No pixels are decoded for the answer, so a file found Decodable can still fail once its rows
  // are read.
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

class HDRFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {
 public:
  int minorVersion() const override { return 7; }
};

extern "C" Orvi::FormatCodecApiVersionInterface const* hdrApiVersion();
