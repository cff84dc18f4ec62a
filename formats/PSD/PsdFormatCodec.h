#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// The merged image of layered documents. It says that it writes, but takes no image:
/// clients write documents through libPSD/libPSD.h.
class PsdFormatCodec : public CodecSupport::CodecBase<PsdFormatCodec> {
 public:
  enum Text : unsigned int {
    ExtensionText = 27100,
    NameText = 27102,
    DescriptionText = 27103,
    CopyrightText = 27104,
  };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,1,116,0,4,PsdFormatCodec,ORVIBUILDMASTER",
      .extensions = "psd",
      .extensionTexts = {ExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = CopyrightText,
      .capability = CanRead | CanWrite,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  /// Leaves the text alone for an index out of range.
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
};

class PsdFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {
 public:
  int minorVersion() const override { return 7; }
};

extern "C" Orvi::FormatCodecApiVersionInterface const* psdApiVersion();
