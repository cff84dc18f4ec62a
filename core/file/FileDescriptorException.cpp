/*
 * Adds an error category to the message held by the base class; it is set at construction and
 * handed back on request.
 */
#include "core/file/FileDescriptorException.h"

namespace Orvi {

FileDescriptorException::FileDescriptorException(StringBuffer const& message,
                                                 ExceptionType type)
    : ORVIException(message), type_(type) {}

FileDescriptorException::~FileDescriptorException() = default;

FileDescriptorException::ExceptionType FileDescriptorException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
