#pragma once

#include <cstdint>

#include "core/property/FormatCodecColorProperty.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecDensity.h"
#include "formats/common/CodecProperty.h"
#include "formats/common/drawing/TrailerDirectory.h"

/// RLC and IG4 have a family of property classes each, so that clients tell them apart.
/// The `Tag` of a family is the base that carries a property's `Id`. It tells the ids
/// `foregroundColor`, `rasterEdits` and `firstEdit`, the `nameText` of an id, the
/// `correlationText`, the `densityText`, the `colorPixel` and the `editLevel`.
namespace Drawing {

constexpr CodecSupport::PropertyFacts factsOf(unsigned int nameText) {
  return CodecSupport::named(nameText,
                             Orvi::FormatCodecPropertyInterface::CorrelationUsage);
}

/// Not turned. Its copies are plain correlations.
class Correlation : public Orvi::FormatCodecCorrelation {
 protected:
  Correlation(unsigned int nameText, image_parms const& parameters) {
    name_ = CodecSupport::codecText(nameText);
    description_ = CodecSupport::codecText(nameText + 1);
    insertionPoint_ = {parameters.insertion.x, parameters.insertion.y, 0.0};
    double const resolution = parameters.pixelSize == 0 ? 1 : 1 / parameters.pixelSize;
    resolution_ = {resolution, resolution};
    resolutionUnits_ = Inches;
    scale_ = {parameters.scale, parameters.scale};
  }
};

template <typename Tag>
class Density
    : public CodecSupport::CodecProperty<Density<Tag>, Orvi::FormatCodecDensity> {
 public:
  explicit Density(raster_header const& header) : Density(header.parameters) {}
  explicit Density(image_parms const& parameters)
      : Density::CodecProperty(factsOf(Tag::densityText), 0.0, 0.0, Density::PerInch) {
    this->x_ = this->y_ = parameters.pixelSize;
  }

  int getCapabilty() const override { return 2; }
};

template <typename Tag>
class ColorOfLines
    : public CodecSupport::CodecProperty<ColorOfLines<Tag>,
                                         Orvi::FormatCodecColorProperty, Tag> {
 public:
  explicit ColorOfLines(int colorIndex)
      : ColorOfLines::CodecProperty(factsOf(Tag::nameText(Tag::foregroundColor)),
                                    Tag(Tag::foregroundColor),
                                    ColorOfLines::ForegroundColor) {
    this->color_ = Orvi::ImagePixel(Tag::colorPixel);
    this->color_.value[0] = static_cast<std::uint8_t>(colorIndex);
  }
};

}  // namespace Drawing
