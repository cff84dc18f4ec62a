#pragma once

#include "core/property/FormatCodecBooleanProperty.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/CALS/CalsFormatCodec.h"
#include "formats/CALS/CalsHeader.h"
#include "formats/common/CodecProperty.h"

class CalsPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  using FormatCodecPropertySetIterator::FormatCodecPropertySetIterator;
};

/// A record of free text, named by its keyword.
class CalsStringProperty : public Orvi::FormatCodecStringProperty {
 public:
  /// `text` has the bytes of a whole record.
  explicit CalsStringProperty(char const* text);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  /// Takes plain 8-bit text only, and no empty one. Answers whether it holds a value.
  bool setValue(Orvi::StringBuffer const& text) override;
  void setPropertyType(char const* keyword, wchar_t const* description, bool isRequired);
};

/// Whole pixels per inch, the same across and down.
class CalsDensityProperty
    : public CodecSupport::CodecProperty<CalsDensityProperty, Orvi::FormatCodecDensity> {
 public:
  static constexpr int standard = 200;

  explicit CalsDensityProperty(int density);

  bool setValues(double x, double y) override;
  bool setUnits(Units units) override;
  int getCapabilty() const override;
  void setDensity(int density);
  int density() const;
  void setPropertyType(char const* keyword, wchar_t const* description, bool isRequired);
};

/// Kept for the client; it changes nothing in the file.
class CalsCompatabilityProperty
    : public CodecSupport::CodecProperty<CalsCompatabilityProperty,
                                         Orvi::FormatCodecBooleanProperty> {
 public:
  explicit CalsCompatabilityProperty(bool value);
};

struct CalsTextRecord {
  CalsHeader::Record record;
  CalsFormatCodec::Text description;
};

/// In the order of a list of properties, where the density follows them.
inline constexpr CalsTextRecord calsTextRecords[] = {
    {CalsHeader::SourceDocument, CalsFormatCodec::SourceDocumentText},
    {CalsHeader::DestinationDocument, CalsFormatCodec::DestinationDocumentText},
    {CalsHeader::TextFile, CalsFormatCodec::TextFileText},
    {CalsHeader::Figure, CalsFormatCodec::FigureText},
    {CalsHeader::SourceGraphics, CalsFormatCodec::SourceGraphicsText},
    {CalsHeader::DocumentClass, CalsFormatCodec::DocumentClassText},
    {CalsHeader::Notes, CalsFormatCodec::NotesText},
};
inline constexpr int numCalsHeaderProperties = std::size(calsTextRecords) + 1;

/// Null when the name is the keyword of none.
CalsTextRecord const* findCalsTextRecord(Orvi::StringBuffer const& name);

// What these answer belongs to the caller.

/// As many of the header's properties as `capacity` allows.
CalsPropertySetIterator* newCalsPropertySetIterator(CalsHeader const& header,
                                                    int capacity);
/// Null for all but the density.
Orvi::FormatCodecPropertyInterface* calsProperty(
    CalsHeader const& header,
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier);
/// By keyword.
Orvi::FormatCodecPropertyInterface* calsProperty(CalsHeader const& header,
                                                 Orvi::StringBuffer const& name);
