#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecPropertySetIterator;

/// Size, pixel format and properties of a frame to write.
class WriteImageFileFrameInterface {
 public:
  WriteImageFileFrameInterface() = default;
  virtual ~WriteImageFileFrameInterface() = default;

  virtual bool setDimensions(int rows, int columns) = 0;
  virtual bool setDataModel(DataModelAttributes::DataModelType type) = 0;
  virtual bool setBitsPerPixel(int bits) = 0;
  virtual bool setBitsUsedPerPixel(int bits) = 0;
  virtual bool setNumPaletteEntries(int count) = 0;
  /// Red, green and blue of each entry.
  virtual bool setPaletteEntries(unsigned char* entries) = 0;
  /// A new list of the write properties. Side files are blank in it. PNG, JPEG, JPEG 2000
  /// and DEM list defaults, whatever was set, but for the place inside the last two; the
  /// others list the values that they have by now.
  virtual FormatCodecPropertySetIterator* newPropertySetIterator() = 0;
  /// A new copy, or null.
  virtual FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) = 0;
  virtual FormatCodecPropertyInterface* getProperty(StringBuffer const& name) = 0;
  /// Takes the value over; the object stays the caller's.
  virtual bool setProperty(FormatCodecPropertyInterface const* property) = 0;
  virtual void resetProperties() = 0;
  virtual bool requiredPropertiesSet() const = 0;
};

}  // namespace Orvi
