#pragma once

#include <cstdint>

#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

/// What the file descriptors throw, by pointer.
class FileDescriptorException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    /// No codec, or it could not open the file.
    FileNotOpened = 0,
    /// The frame can't be read, or the codec reads no streams.
    FrameNotOpened = 1,
    /// The descriptor can't be copied, or the frame's pixels have no data model.
    NoDataModel = 3,
    /// No codec reads the file; when writing, no frame can be made for the file or
    /// stream.
    NoCodec = 4,
    /// The frame does not deliver its rows in the way asked for.
    NoRows = 5,
  };

  FileDescriptorException(StringBuffer const& message, ExceptionType type);
  ~FileDescriptorException() override;

  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
