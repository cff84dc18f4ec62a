/*
 * Declares a base exception with a message and four derived classes that add a reason code. A
 * handler for ORVIException pointers also receives the derived ones, so handlers for derived
 * pointers must come before it. The base has no getExceptionType, so the code can be read only
 * through the derived type.
 */
#pragma once

#include <cstdint>

#include "core/base/StringBuffer.h"

namespace Orvi {

/// Thrown as a pointer made with `new`; whoever catches it deletes it.
class ORVIException {
 public:
  ORVIException();
  ORVIException(StringBuffer const& message);
  ORVIException(ORVIException const& other);

  // Virtual, so that a handler may delete a derived exception through a pointer to the base.
  virtual ~ORVIException();
  virtual StringBuffer const& getMessage();

 private:
  StringBuffer message_;
};

class SystemException : public ORVIException {
 public:
  // Each class has its own numbering, so a number means nothing without the class: 2 is
  // InvalidPageVolume here and NoSession in ORVISettingsException.
  enum ExceptionType : std::int32_t {
    InvalidPageVolume = 2,
  };

  SystemException(StringBuffer const& message, ExceptionType type);

  ~SystemException() override;
  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

class ORVISettingsException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    TooLate = 0,  ///< images exist already
    NoSession = 2,
  };

  ORVISettingsException(StringBuffer const& message, ExceptionType type);

  ~ORVISettingsException() override;
  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

class FileIOException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    PageFileNotOpened = 1,
    PageFileFailed3 = 3,
    SideFileNotWritten = 5,
    PageFileFailed9 = 9,
    PageFileFailed10 = 10,
  };

  FileIOException(StringBuffer const& message, ExceptionType type);

  ~FileIOException() override;
  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

class TemporaryFilePagingSystemException : public ORVIException {
 public:
  enum ExceptionType : std::int32_t {
    FileNotOpened = 0,
    NoRoom = 1,  ///< page files full, or a volume larger than its disk
    TransferFailed = 2,
  };

  TemporaryFilePagingSystemException(StringBuffer const& message, ExceptionType type);

  ~TemporaryFilePagingSystemException() override;
  virtual ExceptionType getExceptionType();

 private:
  ExceptionType type_;
};

}  // namespace Orvi
