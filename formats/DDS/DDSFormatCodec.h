/*
 * Describes the codec to the framework through constant facts, and declares the methods that test
 * files and images and create readers and writers. The codec has no data members of its own: what
 * belongs to one file is kept in the objects that open and writeImage return. A second class
 * reports the interface version and is reached through a function with C linkage.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// DirectDraw Surface textures: mip levels are frames, in which faces and slices are
/// stacked. One level is written, from rows or from the blocks of another texture.
class DDSFormatCodec : public CodecSupport::CodecBase<DDSFormatCodec> {
 public:
  // Each key has its string in DDSTexts.cpp, so a key added here needs an entry there too.
  enum Text : unsigned int {
    ExtensionText = 28100,
    NameText = 28102,
    DescriptionText = 28103,
    CopyrightText = 28104,
    ChannelOrderText = 28105,
    ChannelOrderDescriptionText = 28106,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,DDSFormatCodec,ORVIBUILDMASTER",
      .extensions = "dds",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = CopyrightText,
      .features = CodecSupport::mask(Feature3, Feature4),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .capability = CanRead | CanWrite,
      .frameType = TextureFrames,
  };

  // The finder goes unused, as the reader works from the file alone.
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  Orvi::WriteImageFileInterface* writeImage() const override;
};

class DDSFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {
 public:
  int minorVersion() const override { return 7; }
};

extern "C" Orvi::FormatCodecApiVersionInterface const* ddsApiVersion();
