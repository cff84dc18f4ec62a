#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

/// What codecs throw, by pointer.
class FormatCodecException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    /// A missing argument, unusable frame settings, or bad internal state.
    InvalidFrameAttributes = 0,
    RequiredPropertiesNotSet = 1,
    /// The rows' size differs from the frame's.
    InvalidRowIteratorDimensions = 2,
    RowIteratorMismatch = 3,
    ParametersMismatch = 4,
    /// A second frame for a format of one frame, or an output buffer overrun.
    MultipleFrames = 5,
    InvalidParameter = 6,
    /// An unsupported pixel size or data model.
    UnsupportedPixelFormat = 7,
    CorruptFile = 8,
    /// A width or height that the format can't store.
    InvalidDimensions = 9,
    UnsupportedPalette = 10,
  };

  FormatCodecException(StringBuffer const& message, ExceptionType type);
  FormatCodecException(FormatCodecException const& other);
  ~FormatCodecException() override;

  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
