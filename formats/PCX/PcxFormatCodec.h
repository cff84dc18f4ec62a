/*
 * Declares the PCX codec and the facts that describe it. Images are reached by file or by stream:
 * files are read through `open`, streams through the overloads that take one. Either way the codec
 * hands back a reader or writer object that does the work.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// PCX paint files: read with 1 to 24 bits a pixel, written with 1 and 8.
class PcxFormatCodec : public CodecSupport::CodecBase<PcxFormatCodec>,
                       public Orvi::ImageFormatCodecStreamingInterface {
 public:
  // Text ids: the first three are used in `facts`, the density ones in PcxDensityProperty.
  enum Text : unsigned int {
    ExtensionText = 8100,
    NameText = 8101,
    DescriptionText = 8102,
    DensityText = 8103,
    DensityDescriptionText = 8104,
  };

  // DataStreams belongs with the streaming base class, and the capability with the read and write
  // methods; change them together.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,PcxFormatCodec,ORVIBUILDMASTER",
      .extensions = "pcx",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .features = CodecSupport::mask(Feature0, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .capability = CanRead | CanWrite,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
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

class PcxFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

// C linkage keeps the symbol free of C++ name mangling.
extern "C" Orvi::FormatCodecApiVersionInterface const* pcxApiVersion();
