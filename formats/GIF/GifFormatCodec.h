/*
 * Declares the codec that finds and opens GIF images, with its facts in a compile-time record for
 * the shared base class. Besides files it accepts data streams, which is why `DataStreams` is
 * among its features. The using-declaration for `openImage` is needed because the overload
 * declared here would otherwise hide those of the base class.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// The first image of GIF files, read only.
class GifFormatCodec : public CodecSupport::CodecBase<GifFormatCodec> {
 public:
  // The transparency texts belong to no entry of `facts`, unlike the name, description, notice and
  // extension.
  enum Text : unsigned int {
    NameText = 5100,
    DescriptionText = 5101,
    NoticeText = 5102,
    ExtensionText = 5103,
    TransparencyText = 5104,
    TransparencyDescriptionText = 5105,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,GifFormatCodec,ORVIBUILDMASTER",
      .extensions = "gif",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature0, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  // No name is accepted as proof of the format; `isDecodableFile` looks at the content instead.
  bool isValidFileName(Orvi::FileSpecifier const&) const override { return false; }
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  using CodecBase::openImage;
  /// Throws unless the stream can seek. Descriptors don't know of this way in.
  virtual Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const;
};

class GifFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* GifApiVersion();
