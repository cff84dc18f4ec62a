/*
 * Declares the codec that connects bitmap files to the Orvi interfaces: it judges files and
 * images, and hands out readers and writers for a file or a stream. The class passes itself to
 * CodecBase as a template argument and describes itself in the constant facts. The version object
 * is reached separately, through a free function.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// Windows bitmaps: read with 1 to 32 bits a pixel, plain and run-length encoded; written
/// plain with 1 to 24.
class BmpFormatCodec : public CodecSupport::CodecBase<BmpFormatCodec>,
                       public Orvi::ImageFormatCodecStreamingInterface {
 public:
  // DensityText is both the name and the description of the density property, and
  // BmpReadFileFrame::getProperty compares the requested name with that same text.
  enum Text : unsigned int {
    NameText = 104,
    DescriptionText = 105,
    DensityText = 106,
    ChannelOrderText = 108,
    ChannelOrderDescriptionText = 109,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,BmpFormatCodec,ORVIBUILDMASTER",
      .extensions = "bmp dib",
      .extensionTexts = {101, 102, 103},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .features = CodecSupport::mask(Feature0, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::DensityProperty,
                             Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .capability = CanRead | CanWrite,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  using CodecBase::openImage;
  using CodecBase::writeImage;
  // Without the using declarations above, these overrides would hide the overloads that CodecBase
  // has under the same names.
  Orvi::WriteImageFileInterface* writeImage() const override;
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
};

class BmpFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* bmpApiVersion();
