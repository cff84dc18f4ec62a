/*
 * Writes one picture, with its place on the map, as a JP2 file. The frame first collects the
 * format, the compression and the places that a client sets; what is to go inside the file is kept
 * in place_, with datum and projection beside it. writeImageFileFrame then gathers all of it into
 * one Jp2Parameters, and the compressor writes the rows to the output. A file takes a single
 * frame.
 */
#include "formats/JPEG2000/Jpeg2000WriteFile.h"

#include <memory>

#include "core/property/FormatCodecTransparency.h"
#include "formats/common/io/OutputFile.h"
#include "formats/JPEG2000/Jp2CodeStream.h"
#include "formats/TIFF/EpsgSystem.h"
#include "formats/TIFF/GeoTiffCorrelation.h"

using CodecSupport::fail;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;

namespace {

// How many times smaller than the pixels the result is to be: 4 means a quarter. 1 is for
// Lossless, and for values outside the enum.
int ratioOf(Jpeg2000CompressionType::Compression compression) {
  switch (compression) {
    case Jpeg2000CompressionType::High:
      return 4;
    case Jpeg2000CompressionType::Medium:
      return 10;
    case Jpeg2000CompressionType::Low:
      return 25;
    default:
      return 1;
  }
}

int codeOf(Orvi::FormatCodecCorrelation const& place) {
  int code = 0;
  // The callers take 0 as no code; a correlation that isn't a geo one gets it too.
  if (auto const* geo = dynamic_cast<Orvi::FormatCodecGeoCorrelation const*>(&place))
    geo->getHorizontalEPSGCode(code);
  return code;
}

/// Whether a place of another format counts in the units of a known system: a JP2 file
/// can tell these.
bool isInKnownSystem(Orvi::FormatCodecCorrelation const& place) {
  EpsgSystem const& system = EpsgSystem::find(codeOf(place));
  using Correlation = Orvi::FormatCodecCorrelation;
  Correlation::Units const usual = GeoTIFFUtils::correlationUnits(system.unit);
  Correlation::Units units{};
  place.getResolutionUnits(units);
  auto const* const tiff = dynamic_cast<GeoTiffCorrelation const*>(&place);
  // Others than TIFF files have one word for all kinds of feet.
  bool const areFeet =
      !tiff && units == Correlation::Feet && usual == Correlation::SurveyFeet;
  // A place without units passes, since the system implies them. Otherwise they have to be the
  // system's own: metres with a system in survey feet are refused, while plain feet pass there
  // unless they come from a TIFF file.
  return system.kind != EpsgSystem::Unknown && !(tiff && tiff->hasOddUnit()) &&
         (units == Correlation::NoUnits || units == usual || areFeet);
}

/// Without a datum and projection.
Jp2GeoReference geometryOf(Orvi::FormatCodecCorrelation const& place) {
  if (auto const* const own = dynamic_cast<Jpeg2000Correlation const*>(&place))
    return own->place();
  Jpeg2000Correlation own;
  // Copies just the part common to all correlations. Skew and EPSG code aren't in it and are added
  // below.
  static_cast<Orvi::FormatCodecCorrelation&>(own) = place;
  Jp2GeoReference geometry = own.place();
  if (auto const* const tiff = dynamic_cast<GeoTiffPlace const*>(&place))
    geometry.skew = tiff->skew();
  // The code is taken only if the units agree with it; otherwise the file would name a system that
  // its numbers aren't measured in.
  if (isInKnownSystem(place)) geometry.code = codeOf(place);
  return geometry;
}

}  // namespace

bool Jpeg2000WriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  if (type != DataModelAttributes::TypeRgb && type != DataModelAttributes::TypeRgbGray)
    fail("Unsupported data model", FormatCodecException::UnsupportedPixelFormat);
  return WriteFrameBase::setDataModel(type);
}

void Jpeg2000WriteFileFrame::requireBits(int bits, int alsoForColour) const {
  // Judged by the model set so far, so setDataModel has to come first: 8 bits are right for grey
  // and refused for colour.
  bool const isGrey = format_.model == DataModelAttributes::TypeRgbGray && bits == 8;
  bool const isColour = format_.model == DataModelAttributes::TypeRgb &&
                        (bits == 32 || bits == alsoForColour);
  if (!isGrey && !isColour)
    fail("Invalid bits used per pixel", FormatCodecException::UnsupportedPixelFormat);
}

bool Jpeg2000WriteFileFrame::setBitsPerPixel(int bits) {
  // With 32 given twice, colour can't have 24 bits here, unlike the bits used. The value is
  // checked but not stored.
  requireBits(bits, 32);
  return true;
}

bool Jpeg2000WriteFileFrame::setBitsUsedPerPixel(int bits) {
  requireBits(bits, 24);
  return WriteFrameBase::setBitsUsedPerPixel(bits);
}

bool Jpeg2000WriteFileFrame::setNumPaletteEntries(int) {
  fail("Invalid parameter", FormatCodecException::InvalidParameter);
}

bool Jpeg2000WriteFileFrame::setPaletteEntries(unsigned char*) {
  fail("Invalid parameter", FormatCodecException::InvalidParameter);
}

Orvi::FormatCodecPropertySetIterator* Jpeg2000WriteFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<Jpeg2000PropertySetIterator>();
  // placeToWrite() starts from place_, so it can't be empty in this branch.
  CodecSupport::Property const correlation =
      place_ ? std::make_unique<Jpeg2000Correlation>(*placeToWrite())
             : filledIn(std::make_unique<Jpeg2000Correlation>());
  Jpeg2000Compression const compression(Jpeg2000CompressionType::Lossless);
  list->appendProperty(correlation.get());
  list->appendProperty(&compression);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

Orvi::FormatCodecPropertyInterface* Jpeg2000WriteFileFrame::getProperty(
    Orvi::StringBuffer const&) {
  return nullptr;
}

bool Jpeg2000WriteFileFrame::setProperty(
    Orvi::FormatCodecPropertyInterface const* property) {
  if (dynamic_cast<Orvi::FormatCodecTransparency const*>(property)) return false;
  if (auto const* const choices = dynamic_cast<Jpeg2000Compression const*>(property)) {
    compression_ = choices->getCompressionType(choices->getSelectedIndex());
  } else if (auto const* const text =
                 dynamic_cast<Jpeg2000StringProperty const*>(property)) {
    Orvi::StringBuffer value;
    text->getValue(value);
    // A text that names nothing is stored as unnamed, so a client can also take back a datum or
    // projection set earlier.
    std::string const name = value.toUtf8();
    (text->getTypeId() == Jpeg2000StringProperty::Datum ? datum_ : projection_) =
        Jp2GeoReference::isNamed(name) ? name : Jp2GeoReference::unnamed;
  } else if (auto const* const own = dynamic_cast<Jpeg2000Correlation const*>(property);
             !own || own->isFilledIn()) {
    // A blank Jpeg2000Correlation doesn't get here, so handing one in changes nothing. Properties
    // of other kinds do, and go on to the base class.
    auto const* const geo =
        dynamic_cast<Orvi::FormatCodecGeoCorrelation const*>(property);
    // One in another system or its own units: the texts are those of the place before.
    if (place_ && geo && geo->isValid() && geo->hasHorizontalEPSGCode() &&
        (codeOf(*geo) != place_->code || !(own || isInKnownSystem(*geo)))) {
      // Has to happen before the base class gets the property: storeInside fills gaps in a new
      // place from place_, and would mix the old units into it. If place_ has code 25832 and a
      // valid correlation comes with 25833, the old place and both texts go.
      place_.reset();
      datum_ = projection_ = Jp2GeoReference::unnamed;
    }
    WriteFrameBase::setProperty(property);
  }
  return true;
}

bool Jpeg2000WriteFileFrame::belongsInside(
    Orvi::FormatCodecCorrelation const& place) const {
  // Once there is a place inside, later ones go there too, where storeInside can complete them
  // from it.
  if (place_) return true;
  if (!dynamic_cast<Jpeg2000Correlation const*>(&place)) return isInKnownSystem(place);
  // What a side file tells can come back as such a place, and would get units in the
  // file.
  Jp2GeoReference const own = geometryOf(place);
  // Units, a code or a skew are each enough to go inside. A place with none of these goes there
  // only if placeBeside() finds no other.
  return own.units != Jpeg2000Correlation::NoUnits || own.code != 0 || own.skew != 0 ||
         !placeBeside();
}

bool Jpeg2000WriteFileFrame::storeInside(Orvi::FormatCodecCorrelation const& place) {
  Jp2GeoReference stored = geometryOf(place);
  // A Jpeg2000Correlation speaks for its own units; a place of another format does so only if
  // geometryOf accepted its code.
  bool const namesUnits =
      (stored.code != 0 || dynamic_cast<Jpeg2000Correlation const*>(&place)) &&
      stored.units != Jpeg2000Correlation::NoUnits;
  // What the new place leaves open is taken from the one before: after a place in metres with code
  // 25832, one without units and code ends up in metres with 25832.
  if (place_ && !namesUnits) stored.units = place_->units;
  if (place_ && stored.code == 0) stored.code = place_->code;
  place_ = stored;
  return true;
}

void Jpeg2000WriteFileFrame::fillIn(Orvi::FormatCodecCorrelation& offered,
                                    Orvi::FormatCodecCorrelation const& place) const {
  // A place already inside is the one offered, so nothing is filled in from another.
  if (place_) return;
  WriteFrameBase::fillIn(offered, place);
  // Without this mark, setProperty would ignore the correlation on its return if its values equal
  // those of a blank one.
  if (auto* const own = dynamic_cast<Jpeg2000Correlation*>(&offered)) own->setFilledIn();
}

// Size and pixel format aren't properties and stay as they are.
void Jpeg2000WriteFileFrame::resetProperties() {
  compression_ = Jpeg2000CompressionType::Lossless;
  place_.reset();
  datum_ = projection_ = Jp2GeoReference::unnamed;
  correlations_ = std::make_unique<CodecSupport::PropertyList>();
}

std::optional<Jp2GeoReference> Jpeg2000WriteFileFrame::placeToWrite() const {
  // A copy, because a place borrowed from a correlation below is for this result only. Stored in
  // place_, it would change what belongsInside, storeInside and fillIn do.
  std::optional<Jp2GeoReference> place = place_;
  // No side file names a system: then the file itself has to tell the place too.
  if (!place &&
      (Jp2GeoReference::isNamed(datum_) || Jp2GeoReference::isNamed(projection_)))
    if (auto const beside = CodecSupport::firstValidCorrelation(correlations_.get()))
      place = geometryOf(dynamic_cast<Orvi::FormatCodecCorrelation const&>(*beside));
  // Datum and projection aren't passed on without a place, even if they are named.
  if (!place) return std::nullopt;
  place->datum = datum_;
  place->projection = projection_;
  return place;
}

Jp2Parameters Jpeg2000WriteFileFrame::inscribeParameters() const {
  // Colour counts as three bands even with 32 bits used, though its rows come with 32 bits per
  // pixel.
  return {.size = {format_.columns, format_.rows},
          .bands = format_.model == DataModelAttributes::TypeRgbGray ? 1 : 3,
          .ratio = ratioOf(compression_),
          .place = placeToWrite()};
}

Orvi::WriteImageFileFrameInterface* Jpeg2000WriteFile::newWriteImageFileFrameInterface() {
  return new Jpeg2000WriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

int Jpeg2000WriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                           Orvi::RowIteratorInterface* rows) {
  auto* const own = dynamic_cast<Jpeg2000WriteFileFrame*>(frame);
  // These checks and those of the size come before the output is created, so a refused call
  // creates none.
  if (isWritten_ || !own || !rows || file_.path().empty()) return 0;
  Jp2Parameters const parameters = own->inscribeParameters();
  CodecSupport::requireSize(*rows, parameters.size.height, parameters.size.width,
                            parameters.bands == 1 ? 8 : 32);
  if (parameters.size.width > Jp2CodeStream::mostColumns)
    fail("Image too large for JPEG 2000", FormatCodecException::InvalidDimensions);

  CodecSupport::OutputFile output;
  output.createOrThrow(file_);
  // When the compressor stops early, finish isn't reached and isWritten_ stays false, so another
  // frame can still be written.
  if (!CJp2Compressor(output.stream(), *rows, parameters).Compress()) return 0;
  return own->finish(own->bitsUsedPerPixel(), [&] {
    // An output that can't be completed throws before isWritten_ is set.
    if (!output.complete()) CodecSupport::failCorrupt();
    return isWritten_ = true;
  });
}
