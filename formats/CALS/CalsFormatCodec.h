/*
 * Declares the codec for bilevel CALS images, with its constant facts, its text identifiers and
 * the entry point for its version. A host can probe a file, ask whether an image can be encoded,
 * and then obtain a reader or writer for a file or a stream. The codec declares no data members of
 * its own, so these calls need no order among themselves.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

/// CALS rasters of type 1: a header of text, then the rows in Group 4 codes.
class CalsFormatCodec : public CodecSupport::CodecBase<CalsFormatCodec>,
                        public Orvi::ImageFormatCodecStreamingInterface {
 public:
  enum Text : unsigned int {
    NameText = 1105,
    CompatibilityText = 1106,
    CompatibilityDescriptionText = 1107,
    SourceDocumentText = 1108,
    DestinationDocumentText = 1109,
    TextFileText = 1110,
    FigureText = 1111,
    SourceGraphicsText = 1112,
    DocumentClassText = 1113,
    DensityDescriptionText = 1114,
    NotesText = 1115,
    DescriptionText = 1116,
    CopyrightText = 1117,
    // Skips 1118, which belongs to the extension texts in `facts`.
    DensityText = 1119,
  };

  // The numbers in extensionTexts must stay clear of those in Text, as both name texts of this
  // codec.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,CalsFormatCodec,ORVIBUILDMASTER",
      .extensions = "cal gp4",
      .extensionTexts = {1100, 1101, 1102, 1103, 1104, 1118},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = CopyrightText,
      .features = CodecSupport::mask(Feature0, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::DensityProperty,
                             Orvi::FormatCodecPropertyInterface::CorrelationProperty),
      .capability = CanRead | CanWrite,
  };

  // The finder is handed on to the reader.
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  // `name` matters only for NamedProperty, where it has to be one of the header's keywords.
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  // Answers Decodable for type 1, UnsupportedVariant for other types and NotThisFormat for the
  // rest. The finder isn't used.
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  // Takes one bit per pixel only, and neither side may exceed CalsHeader::mostPixels.
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
  using CodecBase::openImage;
  Orvi::WriteImageFileInterface* writeImage() const override;
  /// Streams are open already, and need not be able to seek.
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
};

class CalsFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {
 public:
  int minorVersion() const override { return 7; }
};

// C linkage keeps the exported name free of C++ mangling. Each call returns the same object.
extern "C" Orvi::FormatCodecApiVersionInterface const* calsApiVersion();
