/*
 * Hands the message to the base class and keeps the type here, so that a catcher can ask for it.
 */
#include "core/model/RgbPaletteModelException.h"

namespace Orvi {

RgbPaletteModelException::RgbPaletteModelException(StringBuffer const& message,
                                                   ExceptionType type)
    : ORVIException(message), type_(type) {}

RgbPaletteModelException::ExceptionType RgbPaletteModelException::getExceptionType() {
  return type_;
}

}  // namespace Orvi
