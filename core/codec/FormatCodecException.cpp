/*
 * Pairs the message kept by the base class with a failure category, so that a catcher can branch
 * on the category without parsing text.
 */
#include "core/codec/FormatCodecException.h"

namespace Orvi {

FormatCodecException::FormatCodecException(StringBuffer const& message,
                                           ExceptionType type)
    : ORVIException(message), type_(type) {}

FormatCodecException::FormatCodecException(FormatCodecException const& other) = default;

FormatCodecException::~FormatCodecException() = default;

FormatCodecException::ExceptionType FormatCodecException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
