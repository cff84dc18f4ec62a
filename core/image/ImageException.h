#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"

namespace Orvi {

/// An operation that an image refuses.
class ImageException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    RegionOutOfBounds = 0,
    IncompatibleModel = 1,  ///< no conversion to the image's model, or another pixel size
    NoReactors = 2,         ///< a static image tells nobody
    NotRgb = 3,             ///< only RgbModel images blend
    WrongPixelType = 4,
    NotConstructed = 5,
    CorruptData = 6,
  };

  ImageException(StringBuffer const& message, ExceptionType type);

  ~ImageException() override;
  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
