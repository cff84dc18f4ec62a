/*
 * A palette error that carries a type beside the base class's message, so that a catcher can tell
 * causes apart without reading the text.
 */
#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

class RgbPaletteModelException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t { InvalidEntries };

  RgbPaletteModelException(StringBuffer const& message, ExceptionType type);
  RgbPaletteModelException(RgbPaletteModelException const&) = default;

  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
