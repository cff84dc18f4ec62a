/*
 * Passes the message on to the base class and keeps the type for handlers to ask for.
 */
#include "core/model/BitonalModelException.h"

namespace Orvi {

BitonalModelException::BitonalModelException(StringBuffer const& message,
                                             ExceptionType type)
    : ORVIException(message), type_(type) {}

BitonalModelException::ExceptionType BitonalModelException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
