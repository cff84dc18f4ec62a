/*
 * Describes the OpenEXR codec to the host and declares how it probes, opens and clones files. The
 * description is a compile-time constant of the class, which is also the parameter of its base, so
 * it is there without an object. The interface version comes from a small class of its own.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// OpenEXR pictures: one frame of the colour channels, and one of each other channel.
class EXRFormatCodec : public CodecSupport::CodecBase<EXRFormatCodec> {
 public:
  // The first four are used in `facts`, the last two by the channel order property.
  enum Text : unsigned int {
    ExtensionText = 26100,
    NameText = 26102,
    DescriptionText = 26103,
    CopyrightText = 26110,
    ChannelOrderText = 26111,
    ChannelOrderDescriptionText = 26112,
  };

  // The designated initialisers must keep the order in which CodecFacts declares its members.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,EXRFormatCodec,ORVIBUILDMASTER",
      .extensions = "exr",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = CopyrightText,
      .features = CodecSupport::mask(Feature2),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
  };

  // Runs the library's set-up, which happens once per process however many codecs are made.
  EXRFormatCodec();

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  /// Null for the open file of another codec.
  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface& finder) const override;
};

class EXRFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {
 public:
  int minorVersion() const override { return 7; }
};

extern "C" Orvi::FormatCodecApiVersionInterface const* exrApiVersion();
