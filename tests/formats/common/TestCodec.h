/*
 * Gives tests a codec object with fixed facts that recognises no file and opens none, for code
 * that needs a codec but not its decoding.
 */
#pragma once

#include "core/codec/FindFileInterface.h"
#include "formats/common/CodecBase.h"

/// A codec that reads nothing.
class TestCodec : public CodecSupport::CodecBase<TestCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,5,116,0,4,TestFormatCodec,BUILD",
      .extensions = "bmp dib",
      .extensionTexts = {101, 102},
      .nameText = 104,
      .descriptionText = 105,
      .features = CodecSupport::mask(0, DataStreams),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::DensityProperty),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const&,
                                     Orvi::FindFileInterface*) const {
    // Null means that there is no reader, so the caller receives nothing to release.
    return nullptr;
  }
  int isDecodableFile(Orvi::FileSpecifier const&,
                      Orvi::FindFileInterface*) const override {
    // The answer does not depend on the file, not even when its extension is one of those listed
    // in the facts.
    return NotThisFormat;
  }
};
