#pragma once

#include <string>

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "formats/common/CodecBase.h"
#include "formats/FAST/FASTCustomProperty.h"

/// Landsat 7 products in the FAST format, revision L7A: a header for each group of bands,
/// and a file of 8-bit samples for each band. Read only. Finders may be null.
class FASTFormatCodec : public CodecSupport::CodecBase<FASTFormatCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .buildRecord = ",7,0,1,0,116,0,4,FASTFormatCodec,ORVIBUILDMASTER",
      .extensions = "fst",
      .extensionTexts = {25103},
      .nameText = 25100,
      .descriptionText = 25101,
      .copyrightText = 25102,
      .features = CodecSupport::mask(Feature2, Feature3, Feature4),
      .properties =
          CodecSupport::mask(Orvi::FormatCodecPropertyInterface::CorrelationProperty,
                             Orvi::FormatCodecPropertyInterface::SampleFormatProperty),
      .decodabilityType = RecognisedWeakly,
      .organization = FileSet,
  };

  /// Of a header or any of its band files. Null when the product can't be read.
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  /// Whether the file can be opened.
  bool isValidFileName(Orvi::FileSpecifier const& file) const override;
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer* name) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface* finder) const override;
  virtual bool getFASTPropertyName(FASTCustomProperty::FASTPropertyId id,
                                   Orvi::StringBuffer& name) const;

  /// Finds the header of a product's file by its name; `kind` becomes a
  /// FASTDataSet::DataSetType. What is named like a header is its own.
  bool FindFASTHeaderFile(Orvi::FileSpecifier const& file, Orvi::FileSpecifier& header,
                          int& kind, Orvi::FindFileInterface* finder = nullptr) const;
  /// Finds the file that `header` calls `bandName`; folders in that name are ignored.
  bool FindFASTDataFile(Orvi::FileSpecifier const& bandName,
                        Orvi::FileSpecifier const& header, Orvi::FileSpecifier& found,
                        Orvi::FindFileInterface* finder = nullptr) const;

 private:
  bool findNamed(std::wstring const& name, Orvi::FileSpecifier const& known,
                 Orvi::FileSpecifier& found, Orvi::FindFileInterface* finder) const;
};

class FASTFormatCodecApiVersion : public Orvi::FormatCodecApiVersionInterface {};

extern "C" Orvi::FormatCodecApiVersionInterface const* fastApiVersion();
