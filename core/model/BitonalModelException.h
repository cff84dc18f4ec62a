/*
 * Adds to an exception's message a type that handlers can test, set once on construction; it marks
 * requests for more entries than exist.
 */
#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

class BitonalModelException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t { InvalidEntries };

  BitonalModelException(StringBuffer const& message, ExceptionType type);
  BitonalModelException(BitonalModelException const&) = default;

  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
