#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

class ImageFilterException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    NotInitialized,    ///< asked for its output before init
    NoValidInputs,     ///< nothing was connected: the caller still owns the input
    UnsupportedInput,  ///< the filter can't process the input's pixels; the text is its
                       ///< name
    TooManyInputs,     ///< init(Size) takes the model of the only input
    AlreadyInitialized
  };

  ImageFilterException(StringBuffer const& message, ExceptionType type);
  ImageFilterException(ImageFilterException const&) = default;

  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
