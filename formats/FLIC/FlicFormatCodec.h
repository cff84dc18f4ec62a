/*
 * Declares the codec through which a host tests and opens animations, with its fixed facts in a
 * compile-time record for the shared base class. `isDecodableFile` looks at the file's content,
 * while `isEncodableImage` judges only the data model.
 */
#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// The first frame of FLI and FLC animations, read only.
class FlicFormatCodec : public CodecSupport::CodecBase<FlicFormatCodec> {
 public:
  // These ids are the keys of the text table, so a new id needs an entry there too.
  enum Text : unsigned int {
    NameText = 3100,
    DescriptionText = 3101,
    NoticeText = 3102,
    FlcExtensionText = 3103,
    FliExtensionText = 3104,
  };

  // Both extension texts are listed here, although `extensions` itself names only flc.
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,FlicFormatCodec,ORVIBUILDMASTER",
      .extensions = "flc",
      .extensionTexts = {FlcExtensionText, FliExtensionText},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature0),
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  /// What the format could hold; the codec writes nothing.
  bool isEncodableImage(Orvi::DataModelAttributes const& model,
                        Orvi::Size size) const override;
};

class FlicFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* FlicApiVersion();
