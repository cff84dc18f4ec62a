/*
 * Turns the records of a CalsHeader into property objects for clients: the whole list, one by
 * identifier or one by name. The free-text records come from a table that drives both the list and
 * the lookup, so a new row there reaches both; the density is handled beside it. Names are the
 * keywords of the records, except for a density fetched by identifier. Changing an object leaves
 * the header alone.
 */
#include "formats/CALS/CalsProperties.h"

#include <array>
#include <cmath>
#include <limits>
#include <memory>

using Orvi::FormatCodecPropertyInterface;
using Orvi::StringBuffer;

namespace {

using RecordText = std::array<char, CalsHeader::recordBytes>;

constexpr char const* densityKeyword = CalsHeader::keywords[CalsHeader::Density];

// Hands on 128 bytes whatever the length of the text, so the buffer behind `text` must be a full
// record.
StringBuffer wholeRecord(char const* text) {
  return {CalsHeader::recordBytes, reinterpret_cast<unsigned char const*>(text),
          StringBuffer::Ascii};
}

StringBuffer wideName(char const* keyword) {
  return StringBuffer::fromWide(Orvi::AsciiStringBuffer(keyword).toWide());
}

CalsStringProperty textProperty(CalsHeader const& header, CalsTextRecord const& text) {
  // `value` is zeroed because its 128 bytes are handed on whole, also those behind a short text.
  // `none` needs no such start, as setNone fills it.
  RecordText none, value{};
  CalsHeader::setNone(none.data());
  // The blanks run to the last byte; giving that one up makes the record a terminated string.
  none.back() = '\0';
  CalsStringProperty property(none.data());
  property.setPropertyType(CalsHeader::keywords[text.record],
                           CodecSupport::codecText(text.description).toWide().c_str(),
                           false);
  header.getText(text.record, value.data());
  property.setValue(wholeRecord(value.data()));
  return property;
}

int densityOf(CalsHeader const& header) {
  int density = 0;
  header.getRasterDensity(density);
  return density;
}

CalsDensityProperty densityProperty(CalsHeader const& header, int defaultDensity) {
  CalsDensityProperty property(defaultDensity);
  property.setDensity(densityOf(header));
  return property;
}

// Works on its own copy. The name becomes the keyword, while the description is passed back in as
// it was.
CalsDensityProperty namedByKeyword(CalsDensityProperty property, bool isRequired) {
  property.setPropertyType(densityKeyword, property.getDescription().toWide().c_str(),
                           isRequired);
  return property;
}

}  // namespace

CalsStringProperty::CalsStringProperty(char const* text)
    : FormatCodecStringProperty(wholeRecord(text), CalsHeader::recordBytes) {
  usage_ = InformationUsage;
}

FormatCodecPropertyInterface* CalsStringProperty::clone() const {
  return new CalsStringProperty(*this);
}

bool CalsStringProperty::setValue(StringBuffer const& text) {
  // A refused text leaves the earlier value in place, and the answer then speaks of that one.
  if (text.type() == StringBuffer::Ascii && text.numDataBytes() > 1) value_ = text;
  return value_.numDataBytes() > 0;
}

void CalsStringProperty::setPropertyType(char const* keyword, wchar_t const* description,
                                         bool isRequired) {
  required_ = isRequired;
  name_ = wideName(keyword);
  if (description && *description) description_ = StringBuffer(description);
}

CalsDensityProperty::CalsDensityProperty(int density)
    : CodecProperty({.nameText = CalsFormatCodec::DensityText,
                     .descriptionText = CalsFormatCodec::DensityDescriptionText,
                     .usage = InformationUsage},
                    density, density, PerInch) {}

bool CalsDensityProperty::setValues(double x, double y) {
  using Limits = std::numeric_limits<int>;
  // NaN differs from itself and infinity exceeds the limits, so both are refused before the cast,
  // which is undefined outside the range of int. 200 by 200 passes; 200.5 by 200.5 and 200 by 300
  // do not.
  if (x != y || x != std::trunc(x) || x < Limits::min() || x > Limits::max())
    return false;
  setDensity(static_cast<int>(x));
  return true;
}

bool CalsDensityProperty::setUnits(Units units) { return units == PerInch; }

int CalsDensityProperty::getCapabilty() const { return 0; }

void CalsDensityProperty::setDensity(int density) { x_ = y_ = density; }

int CalsDensityProperty::density() const { return static_cast<int>(x_); }

void CalsDensityProperty::setPropertyType(char const* keyword, wchar_t const* description,
                                          bool isRequired) {
  required_ = isRequired;
  name_ = wideName(keyword);
  description_ = StringBuffer(description);
}

CalsCompatabilityProperty::CalsCompatabilityProperty(bool value)
    : CodecProperty({.nameText = CalsFormatCodec::CompatibilityText,
                     .descriptionText = CalsFormatCodec::CompatibilityDescriptionText,
                     .usage = InformationUsage},
                    false) {
  setValue(value);
}

CalsTextRecord const* findCalsTextRecord(StringBuffer const& name) {
  std::string const keyword = name.toUtf8();
  // The colon counts: "notes:" finds its record, "notes" does not. The result points into the
  // table and is not to be deleted.
  for (CalsTextRecord const& text : calsTextRecords)
    if (keyword == CalsHeader::keywords[text.record]) return &text;
  return nullptr;
}

CalsPropertySetIterator* newCalsPropertySetIterator(CalsHeader const& header,
                                                    int capacity) {
  // Owned here until the end, so that an exception while filling frees it.
  auto list = std::make_unique<CalsPropertySetIterator>(capacity);
  int index = 0;
  for (CalsTextRecord const& text : calsTextRecords) {
    CalsStringProperty const property = textProperty(header, text);
    list->setProperty(index++, &property);
  }
  CalsDensityProperty const density =
      namedByKeyword(densityProperty(header, CalsDensityProperty::standard), true);
  // The loop leaves `index` at 7, the place behind the seven texts.
  list->setProperty(index, &density);
  return list.release();
}

FormatCodecPropertyInterface* calsProperty(
    CalsHeader const& header,
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier != FormatCodecPropertyInterface::DensityProperty) return nullptr;
  return densityProperty(header, CalsDensityProperty::standard).clone();
}

FormatCodecPropertyInterface* calsProperty(CalsHeader const& header,
                                           StringBuffer const& name) {
  if (auto const* const text = findCalsTextRecord(name))
    return textProperty(header, *text).clone();
  if (name.toUtf8() != densityKeyword) return nullptr;
  // The header's own density goes to the constructor instead of the standard 200, and the property
  // is not marked as required, unlike in the list.
  return namedByKeyword(CalsDensityProperty(densityOf(header)), false).clone();
}
