/*
 * Builds the properties through which a client sees and sets the place and the compression. A
 * place comes in as a Jp2GeoReference, lives in the fields of the correlation's base classes and
 * comes out again through place(), while datum and projection travel as string properties. The
 * compression is a set of choices with one selected; each choice carries its type, from which its
 * texts are derived.
 */
#include "formats/JPEG2000/Jpeg2000Properties.h"

#include "formats/JPEG2000/Jpeg2000FormatCodec.h"

using CodecSupport::codecText;
using Codec = Jpeg2000FormatCodec;
using Type = Jpeg2000CompressionType;

namespace {

CodecSupport::PropertyFacts factsOf(Type::Compression type) {
  bool const isKnown = type >= Type::Lossless && type <= Type::Low;
  // Names and descriptions alternate: Medium is 2, so its name is 17121 + 4 = 17125 and its
  // description 17126. An unknown type is named like Lossless.
  unsigned int const name = Codec::FirstCompressionTypeText + (isKnown ? 2 * type : 0);
  return CodecSupport::named(name, Type::CompressionUsage);
}

}  // namespace

Jpeg2000Correlation::Jpeg2000Correlation() { usage_ = InformationUsage; }

Jpeg2000Correlation::Jpeg2000Correlation(Jp2GeoReference const& place)
    : isFilledIn_(place != Jp2GeoReference()) {
  name_ = codecText(Codec::CorrelationText);
  description_ = codecText(Codec::CorrelationDescriptionText);
  insertionPoint_ = place.lowerLeft;
  resolution_ = place.cell;
  rotation_ = place.rotation;
  skew_ = place.skew;
  resolutionUnits_ = place.units;
  horizontalEpsgCode_ = place.code;
  // Without a named datum there is no description, even if the projection is named. With both,
  // "WGS 84" and "UTM zone 32N" give "WGS 84 / UTM zone 32N".
  if (!Jp2GeoReference::isNamed(place.datum)) return;
  coordinateSystem_ = place.datum;
  if (Jp2GeoReference::isNamed(place.projection))
    coordinateSystem_ += " / " + place.projection;
}

Orvi::FormatCodecPropertyInterface* Jpeg2000Correlation::clone() const {
  return new Jpeg2000Correlation(*this);
}

bool Jpeg2000Correlation::hasCoordinateSystemDescription() const {
  return !coordinateSystem_.empty();
}

void Jpeg2000Correlation::getCoordinateSystemDescription(Orvi::StringBuffer& text) const {
  text = Orvi::AsciiStringBuffer(coordinateSystem_.c_str());
}

bool Jpeg2000Correlation::isFilledIn() const {
  // The comparison catches values set by a client after it was made blank.
  return isFilledIn_ || place() != Jp2GeoReference();
}

Jp2GeoReference Jpeg2000Correlation::place() const {
  // The scale is folded into the cell: a resolution of 10 with a scale of 0.5 gives a cell of 5.
  return {.lowerLeft = insertionPoint_,
          .cell = {resolution_.x * scale_.x, resolution_.y * scale_.y},
          .rotation = rotation_,
          .skew = skew_,
          .units = resolutionUnits_,
          .code = horizontalEpsgCode_};
}

Jpeg2000StringProperty::Jpeg2000StringProperty(Orvi::StringBuffer const& text,
                                               TypeId type)
    : FormatCodecStringProperty(text, text.numDataBytes()), type_(type) {
  identifier_ = ReservedProperty;
  name_ = codecText(type == Datum ? Codec::DatumText : Codec::ProjectionText);
  usage_ = InformationUsage;
}

Orvi::FormatCodecPropertyInterface* Jpeg2000StringProperty::clone() const {
  return new Jpeg2000StringProperty(*this);
}

Jpeg2000CompressionType::Jpeg2000CompressionType(Compression type)
    : CodecProperty(factsOf(type)), type_(type) {
  dataType_ = NoValue;
}

Jpeg2000Compression::Jpeg2000Compression(Type::Compression type)
    : CodecProperty({Codec::CompressionText, Codec::CompressionDescriptionText,
                     CompressionUsage, true}) {
  identifier_ = CompressionProperty;
  for (auto const each : {Type::Lossless, Type::High, Type::Medium, Type::Low}) {
    Type choice(each);
    appendProperty(&choice);
  }
  // Has to follow the appending, as it searches the choices. An unknown type leaves the selection
  // as it was.
  selectCompression(type);
}

bool Jpeg2000Compression::selectCompression(Type::Compression type) {
  for (int i = 0; i < getNumProperties(); ++i)
    if (getCompressionType(i) == type) {
      setSelectedIndex(i);
      return true;
    }
  return false;
}

Type::Compression Jpeg2000Compression::getCompressionType(int index) const {
  // An index without a choice counts as Lossless, so a bad selection costs no picture quality.
  if (index < 0 || index >= getNumProperties()) return Type::Lossless;
  auto const* const choice = dynamic_cast<Type const*>(getProperty(index));
  return choice ? choice->type() : Type::Lossless;
}
