/*
 * Passes a message to the base exception and keeps a type code by which handlers tell failures
 * apart.
 */
#include "core/pipeline/ImageFilterException.h"

namespace Orvi {

ImageFilterException::ImageFilterException(StringBuffer const& message,
                                           ExceptionType type)
    : ORVIException(message), type_(type) {}

ImageFilterException::ExceptionType ImageFilterException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
