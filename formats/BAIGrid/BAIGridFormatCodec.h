/*
 * Declares the codec for coverages and the function that hands out its version object. The codec
 * passes itself to the CodecBase template, which can thus use its constants at compile time, and
 * overrides the questions that need an answer of its own.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// Coverages of whole or floating-point numbers, each a folder of files. Read only.
class BAIGridFormatCodec : public CodecSupport::CodecBase<BAIGridFormatCodec> {
 public:
  // Texts are given by number, so a number changed here must also change in the tables of texts.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,BAIGridFormatCodec,ORVIBUILDMASTER",
      .extensions = "adf",
      .extensionTexts = {22100},
      .nameText = 22101,
      .descriptionText = 22102,
      .copyrightText = 22109,
      .features = CodecSupport::mask(Feature2, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::TransparencyProperty,
                             Orvi::FormatCodecPropertyInterface::CorrelationProperty,
                             Orvi::FormatCodecPropertyInterface::SampleFormatProperty),
      .organization = FileSet,
  };

  /// `file` is the folder or an ".adf" file in it.
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  // A name alone proves nothing, as the format is a set of files; isDecodableFile looks into them
  // instead.
  bool isValidFileName(Orvi::FileSpecifier const&) const override { return false; }
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

// Adds nothing to the interface, whose own members give the answers.
class BAIGridFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

// C linkage keeps the name unmangled, so that it can be looked up as plain text.
extern "C" Orvi::FormatCodecApiVersionInterface const* baigridApiVersion();
