/*
 * Holds one colour and what it is for, replaced together by setColor.
 */
#include "core/property/FormatCodecColorProperty.h"

namespace Orvi {

// The colour starts as a pixel built from DataModelAttributes::PixelData1, so only the purpose is
// the caller's until setColor is called.
FormatCodecColorProperty::FormatCodecColorProperty(ColorType type)
    : color_(DataModelAttributes::PixelData1), type_(type) {
  identifier_ = ColorProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecColorProperty::clone() const {
  return new FormatCodecColorProperty(*this);
}

ImagePixel FormatCodecColorProperty::getColor() const { return color_; }

FormatCodecColorProperty::ColorType FormatCodecColorProperty::getType() const {
  return type_;
}

bool FormatCodecColorProperty::setColor(ImagePixel color, ColorType type) {
  color_ = color;
  type_ = type;
  return true;
}

}  // namespace Orvi
