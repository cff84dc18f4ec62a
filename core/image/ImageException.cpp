/*
 * Hands the message to the base and keeps the kind of refusal for getExceptionType to answer.
 */
#include "core/image/ImageException.h"

namespace Orvi {

ImageException::ImageException(StringBuffer const& message, ExceptionType type)
    : ORVIException(message), type_(type) {}

ImageException::~ImageException() = default;

ImageException::ExceptionType ImageException::getExceptionType() { return type_; }

}  // namespace Orvi
