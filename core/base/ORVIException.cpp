/*
 * Implements the exception classes, which carry a message and, in the derived ones, a reason. Each
 * derived constructor hands the message to the base, where getMessage finds it, and keeps the
 * reason in its own type_. Nothing here throws or formats text.
 */
#include "core/base/ORVIException.h"

namespace Orvi {

ORVIException::ORVIException() = default;
ORVIException::ORVIException(StringBuffer const& message) : message_(message) {}
ORVIException::ORVIException(ORVIException const& other) = default;
ORVIException::~ORVIException() = default;
// The reference points into the exception, so a handler must copy the text before it deletes the
// object if it needs it later.
StringBuffer const& ORVIException::getMessage() { return message_; }

SystemException::SystemException(StringBuffer const& message, ExceptionType type)
    : ORVIException(message), type_(type) {}
SystemException::~SystemException() = default;
SystemException::ExceptionType SystemException::getExceptionType() { return type_; }

ORVISettingsException::ORVISettingsException(StringBuffer const& message,
                                             ExceptionType type)
    : ORVIException(message), type_(type) {}
ORVISettingsException::~ORVISettingsException() = default;
ORVISettingsException::ExceptionType ORVISettingsException::getExceptionType() {
  return type_;
}

FileIOException::FileIOException(StringBuffer const& message, ExceptionType type)
    : ORVIException(message), type_(type) {}
FileIOException::~FileIOException() = default;
FileIOException::ExceptionType FileIOException::getExceptionType() { return type_; }

TemporaryFilePagingSystemException::TemporaryFilePagingSystemException(
    StringBuffer const& message, ExceptionType type)
    : ORVIException(message), type_(type) {}
TemporaryFilePagingSystemException::~TemporaryFilePagingSystemException() = default;
// The return type is qualified because the name ExceptionType is looked up before the class scope
// begins.
TemporaryFilePagingSystemException::ExceptionType
TemporaryFilePagingSystemException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
