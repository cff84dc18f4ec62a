#pragma once

#include <cstdint>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"

/// Raw samples in one or three bands, interleaved by line or by pixel or one after the
/// other, which a ".hdr" file beside them describes. Read only.
class DidorezFormatCodec : public CodecSupport::CodecBase<DidorezFormatCodec> {
 public:
  /// A property's description has the number after its name.
  enum Text : unsigned int {
    NameText = 4100,
    DescriptionText = 4101,
    NoticeText = 4102,
    CorrelationText = 4104,
    TableLookupText = 4106,
    PlanarMappingText = 4108,
    SampleFormatText = 4110,
  };

  enum DidorezPropertyIdentifier : std::int32_t { TableLookup = 0, PlanarMapping = 1 };

  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,DidorezFormatCodec,ORVIBUILDMASTER",
      .extensions = "bil bip bsq",
      .extensionTexts = {4103, 4112, 4113},
      .nameText = NameText,
      .descriptionText = DescriptionText,
      .copyrightText = NoticeText,
      .features = CodecSupport::mask(Feature0),
      .decodabilityType = RecognisedWeakly,
      .organization = FileSet,
  };

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  /// With the header and colours that `openFile` has, wherever they were found.
  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface&) const override;
  virtual bool getDidorezPropertyName(DidorezPropertyIdentifier identifier,
                                      Orvi::StringBuffer& name) const;

  /// Finds the file of `image` with that extension: through the finder, which may be
  /// null, else beside the image. Without success `found` is the last name tried.
  bool FindSpotFile(Orvi::FileSpecifier const& image, wchar_t const* extension,
                    Orvi::FileSpecifier& found, Orvi::FindFileInterface* finder) const;
  /// The same for the samples: `image` itself when it ends in "bip" or "bsq", else the
  /// "bil" file of that name. Other extensions have none.
  bool findDataFile(Orvi::FileSpecifier const& image, Orvi::FileSpecifier& found,
                    Orvi::FindFileInterface* finder) const;
};

class DidorezFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* didorezApiVersion();
