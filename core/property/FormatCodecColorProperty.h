#pragma once

#include <cstdint>

#include "core/base/ImagePixel.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecColorProperty : public FormatCodecPropertyInterface {
 public:
  /// What the colour is for; codecs may have values of their own.
  enum ColorType : std::int32_t { ForegroundColor = 1, BackgroundColor = 2 };

  explicit FormatCodecColorProperty(ColorType type);

  FormatCodecPropertyInterface* clone() const override;
  virtual ImagePixel getColor() const;
  virtual ColorType getType() const;
  virtual bool setColor(ImagePixel color, ColorType type);

 protected:
  ImagePixel color_;
  ColorType type_;
};

}  // namespace Orvi
