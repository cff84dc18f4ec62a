#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"

namespace Orvi {

/// An image that can't be made.
class ImageConstructionException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    IncompatibleTileSize = 0,
    WrongPixelType = 1,
    InvalidSize = 2,
    UnsupportedSource = 3,  ///< an image of a kind that can't be copied or assigned
    SourceLocked = 4,
    NoRoom = 5,  ///< no memory or paging group, or the client's buffer is too small
    RowTooShort = 6,
    NoSource = 7,  ///< no frame of the file can be selected, or no client buffer
  };

  ImageConstructionException(StringBuffer const& message, ExceptionType type);

  ~ImageConstructionException() override;
  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
