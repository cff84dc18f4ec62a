/*
 * Pairs the base's message with a kind that is fixed at construction, so that a handler can branch
 * on the kind instead of the text.
 */
#include "core/image/ImageContextException.h"

namespace Orvi {

ImageContextException::ImageContextException(StringBuffer const& message,
                                             ExceptionType type)
    : ORVIException(message), type_(type) {}

ImageContextException::ImageContextException(ImageContextException const&) = default;

ImageContextException::~ImageContextException() = default;

ImageContextException::ExceptionType ImageContextException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
