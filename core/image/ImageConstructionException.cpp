/*
 * Pairs the message of a failed image construction, which goes to the base, with a type by which a
 * handler can tell the reasons apart.
 */
#include "core/image/ImageConstructionException.h"

namespace Orvi {

ImageConstructionException::ImageConstructionException(StringBuffer const& message,
                                                       ExceptionType type)
    : ORVIException(message), type_(type) {}

ImageConstructionException::~ImageConstructionException() = default;

ImageConstructionException::ExceptionType ImageConstructionException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
