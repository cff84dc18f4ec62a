#pragma once

#include <atomic>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// Grids of whole or floating-point numbers written as text. Read only.
class AAIGridFormatCodec : public CodecSupport::CodecBase<AAIGridFormatCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,AAIGridFormatCodec,ORVIBUILDMASTER",
      .extensions = "asc",
      .extensionTexts = {21100, 21101},
      .nameText = 21102,
      .descriptionText = 21103,
      .copyrightText = 21110,
      .features = CodecSupport::mask(Feature2, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::TransparencyProperty,
                             Orvi::FormatCodecPropertyInterface::CorrelationProperty,
                             Orvi::FormatCodecPropertyInterface::SampleFormatProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isValidFileName(Orvi::FileSpecifier const&) const override { return false; }
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;

  /// Whether frames made from now on take a grid to be in degrees when its numbers look
  /// like that. Answers the setting before.
  bool enableCorrelationUnitsHeuristic(bool on) { return guessesUnits_.exchange(on); }
  bool isCorrelationUnitsHeuristicEnabled() const { return guessesUnits_; }

 private:
  std::atomic<bool> guessesUnits_ = false;
};

class AAIGridFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* aaigridApiVersion();
