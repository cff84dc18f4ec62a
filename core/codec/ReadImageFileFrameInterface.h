#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"
#include "core/base/Orientation.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecPropertySetIterator;
class RowIteratorInterface;

/// One frame of an open file.
class ReadImageFileFrameInterface {
 public:
  enum AccessMethod : std::int32_t {
    /// Every frame reads rows one after the other.
    SequentialRows = 0,
    /// The frame is a DirectTileReadInterface too.
    DirectTiles = 1,
    /// Row iterators are SubRegionRowIteratorInterfaces.
    SubRegionRows = 2,
    /// The frame is a SubSamplingInterface too, and row iterators are
    /// SubSamplingRowIteratorInterfaces.
    SubSampledRows = 3,
  };

  ReadImageFileFrameInterface() = default;
  virtual ~ReadImageFileFrameInterface() = default;

  virtual bool isSupportedAccessMethod(AccessMethod method) const = 0;
  virtual int index() const = 0;
  virtual void dimensions(int& rows, int& columns) const = 0;
  virtual void dimensions(int& rows, int& columns, int& depth) const {
    dimensions(rows, columns);
    depth = 1;
  }
  virtual DataModelAttributes::DataModelType dataModel() const = 0;
  virtual DataModelAttributes::BitsPerPixel bitsPerPixel() const = 0;
  virtual int bitsUsedPerPixel() const = 0;
  virtual DataModelAttributes::DataType dataType() const = 0;
  virtual DataModelAttributes::BitFields bitFields() const = 0;
  /// The order in which the rows are stored.
  virtual Orientation dataOrientation() = 0;
  virtual int numPaletteEntries() = 0;
  /// Writes red, green and blue of each of the first `count` entries.
  virtual void getPaletteEntries(int count, unsigned char* entries) = 0;
  /// New rows of the whole frame, or null.
  virtual RowIteratorInterface* getRowIterator() = 0;
  /// Whether the frame is stored in tiles.
  virtual bool canProvideTileSize(int edge, int* tileSize) const = 0;
  /// A new list of all properties.
  virtual FormatCodecPropertySetIterator* newPropertySetIterator() = 0;
  /// A new copy of the first property of that kind, or null.
  virtual FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) = 0;
  virtual FormatCodecPropertyInterface* getProperty(StringBuffer const& name) = 0;
};

}  // namespace Orvi
