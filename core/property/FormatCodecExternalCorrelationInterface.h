#pragma once

#include "core/base/FileSpecifier.h"
#include "core/base/Orientation.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// What a correlation kept in a side file adds: the file, and the facts of the image that
/// it is read and written against.
class FormatCodecExternalCorrelationInterface {
 public:
  FormatCodecExternalCorrelationInterface() = default;
  virtual ~FormatCodecExternalCorrelationInterface() = default;

  virtual FormatCodecPropertyInterface* clone() const = 0;
  virtual void getFileSpecifier(FileSpecifier& file) const = 0;
  /// The folder, with its closing "/".
  virtual void getFilePath(FileSpecifier& folder) const = 0;
  /// Without folder and extension.
  virtual void getFileName(StringBuffer& name) const = 0;
  virtual void getFileExtension(StringBuffer& extension) const = 0;
  virtual void setWriteFileName(StringBuffer const& name) = 0;
  virtual void setWritePath(FileSpecifier const& folder) = 0;
  /// Never throws; isValid() of the correlation tells whether the file could be read.
  virtual void readCorrelation() = 0;
  /// Throws a FileIOException when the file can't be written.
  virtual void writeCorrelation() = 0;
  virtual void setOrientation(Orientation orientation) = 0;
  virtual void setImageDimensions(int rows, int columns) = 0;
  virtual void setImageBitsPerPixel(int bits) = 0;
};

}  // namespace Orvi
