/*
 * An exception whose kind travels beside the base's message.
 */
#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"

namespace Orvi {

class ImageContextException : public ORVIException {
 public:
  // The fixed underlying type keeps the stored kind at 32 bits on each platform.
  enum ExceptionType : std::int32_t {
    TileAlreadyAllocated = 0,
    ReadOnlyContext = 1,
    OutOfBounds = 2,
  };

  ImageContextException(StringBuffer const& message, ExceptionType type);
  ImageContextException(ImageContextException const& other);

  ~ImageContextException() override;
  virtual ExceptionType getExceptionType();

 private:
  // Set once by the constructor; there is no setter.
  ExceptionType type_;
};

}  // namespace Orvi
