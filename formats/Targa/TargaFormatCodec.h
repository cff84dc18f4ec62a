/*
 * Declares the Targa codec to the host: what it can do, the numbers of its texts, and the calls
 * that make readers and writers. What is fixed stands in `facts`, known at compile time; only the
 * questions about single files and pictures need code. It serves named files and, through the
 * streaming interface, streams.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// Targa files: read plain and run-length encoded, written plain.
class TargaFormatCodec : public CodecSupport::CodecBase<TargaFormatCodec>,
                         public Orvi::ImageFormatCodecStreamingInterface {
 public:
  // The numbers are written out, so that a new text doesn't shift the others.
  enum Text : unsigned int {
    NameText = 13100,
    DescriptionText = 13101,
    NoticeText = 13102,
    ExtensionText = 13103,
    TransparencyText = 13104,
    TransparencyDescriptionText = 13105,
  };

  // `RecognisedWeakly` suits files without a trailer, where a plausible header is all there is to
  // go by.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,TargaFormatCodec,ORVIBUILDMASTER",
      .extensions = "tga",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature0, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .capability = CanRead | CanWrite,
      .decodabilityType = RecognisedWeakly,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  // Goes by the colour model, the bits used and the size alone: 8, 24 or 32 bits, and sides of 1
  // to 65534 pixels.
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  using CodecBase::openImage;
  Orvi::WriteImageFileInterface* writeImage() const override;
  /// Both are null unless the stream can seek.
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
};

class TargaFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

// C linkage keeps the name plain, so that it can be looked up as it stands here.
extern "C" Orvi::FormatCodecApiVersionInterface const* targaApiVersion();
