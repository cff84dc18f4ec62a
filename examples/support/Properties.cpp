/*
 * Carries the properties of a source over to a new file. `copyProperties` goes through them once
 * and sorts them by class: densities and places are fitted to the new size, some are kept only for
 * unchanged pixels, transparency is left out and the others are passed on. `keepTransparency` then
 * announces alpha according to the rows that are really written. `write` calls both after the
 * image frame is created and before its pixels are written.
 */
#include "examples/support/Properties.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "core/model/ColorTable.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "examples/support/Paper.h"
#include "examples/support/Pixels.h"
#include "examples/support/Place.h"
#include "formats/PNG/PngProperties.h"
#include "formats/TIFF/TiffProperties.h"

namespace host {

namespace {

using Source = Orvi::FileReadDescriptor;
using Target = Orvi::FileWriteDescriptor;
using Property = Orvi::FormatCodecPropertyInterface;
using Density = Orvi::FormatCodecDensity;
using Place = Orvi::FormatCodecCorrelation;
using VoidData = Orvi::FormatCodecVoidDataProperty;

/// CALS has one density for both directions.
void makeSquare(double& x, double& y, Target const& target, Orvi::Size size) {
  // Sizes are rounded to whole pixels, and densities too.
  double const tolerance = std::max(0.01, 1.0 / std::min(size.width, size.height));
  // At 640x480 the tolerance is 0.01, at 50x40 it is 1/40 = 0.025. Densities of 200 and 201 pass
  // and become 200.5, which `copyDensity` then rounds.
  if (std::abs(x / y - 1) > tolerance)
    throw std::runtime_error(pathOf(target) + ": its format has only square pixels");
  x = y = (x + y) / 2;
}

/// Each format has a density class of its own, with the units that it can store. A scaled
/// image covers the same paper with other pixels.
void copyDensity(Density const& given, Source const& source, Orvi::Size old,
                 Target& target, Orvi::Size size) {
  // The target's own object, filled in below. It takes effect only once it is set on the target
  // again.
  auto const own = propertyOf<Density>(target, Property::DensityProperty);
  double x = 0, y = 0;
  Density::Units units = Density::AspectRatio;
  given.getValues(x, y);
  given.getUnits(units);
  // Written as `!(x > 0)` so that NaN is turned away along with zero and negative values.
  if (!own || !(x > 0) || !(y > 0)) return;
  // The sizes are those of the upright image, while the density belongs to the stored one, whose
  // axes are exchanged here.
  if (source.dataOrientation() >= Orvi::OrientationTransposed) std::swap(x, y);
  if (size != old) {
    if (units == Density::AspectRatio) return;  // who gives a size gives the proportions
    // 3000 pixels at 300 per inch, scaled to 1500, get 150 per inch: still 10 inches.
    x = x * size.width / old.width;
    y = y * size.height / old.height;
  }
  if (isFormat(*target.formatCodec(), {".cal"})) makeSquare(x, y, target, size);
  // Most formats hold a ratio as two whole numbers.
  if (units == Density::AspectRatio && (x != std::round(x) || y != std::round(y))) {
    // The larger side becomes 1000: a ratio of 1.5 to 1 is stored as 1000 to 667.
    double const factor = 1000 / std::max(x, y);
    x = std::round(x * factor);
    y = std::round(y * factor);
  }

  // Changes the unit along with the numbers, so a second call for the same unit does nothing. A
  // ratio has no length to convert.
  auto const countIn = [&](Density::Units other) {
    if (units == Density::AspectRatio || units == other) return;
    double const factor = other == Density::PerInch ? 2.54 : 1 / 2.54;
    x *= factor;
    y *= factor;
    units = other;
  };
  // These hold whole numbers, and would cut 199.9996 dots per inch.
  if (isFormat(*target.formatCodec(), {".pcx", ".cal", ".jpg"})) {
    // Conversion comes before rounding: 78.74 per centimetre is 199.9996 per inch, and is stored
    // as 200.
    countIn(Density::PerInch);
    x = std::round(x);
    y = std::round(y);
    // Anything below 0.5 rounds to zero, which is no density, so none is written.
    if (x == 0 || y == 0) return;
  }
  // A refused unit is exchanged for the other one, and the next line tries again. If that is
  // refused too, the target's density isn't set.
  if (!own->setUnits(units))
    countIn(units == Density::PerInch ? Density::PerCentimetre : Density::PerInch);
  if (own->setUnits(units) && own->setValues(x, y)) target.setProperty(own.get());
}

/// Coding pixels with losses once more would make them worse.
void avoidLosses(Target& target) {
  auto const own = propertyOf<TiffCompression>(target, Property::CompressionProperty);
  if (own &&
      own->getCompressionType(own->getSelectedIndex()) == TiffCompressionType::Jpeg) {
    own->selectCompression(TiffCompressionType::Deflate);
    target.setProperty(own.get());
  }
}

}  // namespace

// Between files of one format, `target.setProperties(&source)` does all this.
void copyProperties(Source const& source, Target& target, Orvi::Size size,
                    Orvi::DataModel const& model) {
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const properties(
      source.newPropertySetIterator());
  if (!properties) return;
  Orvi::Size old;
  // The oriented size, because the rows are written as they are to be seen.
  source.getOrientedSize(old);
  bool const hasSamePixels = model.dataModelType() == source.dataModel()->dataModelType();
  bool isPlaced = false;
  for (properties->start(); !properties->endOfList(); properties->step()) {
    Property* const property = properties->openProperty();
    if (auto const* const density = dynamic_cast<Density*>(property)) {
      copyDensity(*density, source, old, target, size);
    } else if (auto* const place = dynamic_cast<Place*>(property)) {
      // Ends with the first place that `copyPlace` accepts; after a blank one the next still gets
      // its chance.
      isPlaced = isPlaced || copyPlace(*place, old, target, size);
    } else if (dynamic_cast<VoidData const*>(property)) {
      // The number for missing data means something only among samples of the same kind.
      if (hasSamePixels) target.setProperty(property);
    } else if (dynamic_cast<PngGraySignificantBits const*>(property)) {
      // Scaling can mix greys into values that need more bits than the property states.
      if (hasSamePixels && size == old) target.setProperty(property);
    } else if (property->getIdentifier() != Property::TransparencyProperty) {
      target.setProperty(property);
    }
  }
  if (hasSamePixels && hasVoidByte(source)) {
    VoidData noData;
    noData.setDataType(VoidData::ShortType);
    noData.setValue(voidByte);
    target.setProperty(&noData);
  }
  // Has to follow the loop, which may just have copied JPEG compression from the source.
  avoidLosses(target);
}

void keepTransparency(Target& target, Orvi::DataModel const& model) {
  // Palettes take theirs along.
  if (!Orvi::isTransparent(model) || dynamic_cast<Orvi::RgbPaletteModel const*>(&model))
    return;
  using Transparency = Orvi::FormatCodecTransparency;
  Transparency const transparency(Transparency::AlphaChannel);
  target.setProperty(&transparency);
}

}  // namespace host
