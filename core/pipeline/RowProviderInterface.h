#pragma once

#include <cstring>

#include "core/base/DataBuffer.h"
#include "core/base/Size.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// A source of rows, pulled one by one from the top. Whoever is given one to read from
/// owns it.
class RowProviderInterface {
 public:
  virtual ~RowProviderInterface() = default;
  /// Writes bytesPerRow() bytes to the buffer, which the caller has sized. Failures
  /// throw. Not to be called after the last row.
  virtual void getNextRow(DataBuffer& row) = 0;
  virtual int rowsRemaining() = 0;
  virtual Size size() const = 0;
  /// The model of every row; it stays the provider's.
  virtual DataModel const* dataModel() const = 0;
  /// Whether it is known which columns of the row last delivered hold data.
  virtual bool hasSpanInfo() const = 0;
  /// The next run of columns with data, or false after the last. Without span information
  /// it is the whole row, every time.
  virtual bool getNextSpan(int& firstColumn, int& numPixels) = 0;
  virtual void restartSpans() = 0;
  virtual int numSpans() = 0;
  virtual int bytesPerRow() const = 0;
  virtual bool isValid() const = 0;

 protected:
  RowProviderInterface() = default;
  RowProviderInterface(RowProviderInterface const&) = default;
  RowProviderInterface& operator=(RowProviderInterface const&) = default;

  /// Clears what lies behind the pixels of a row, and the last of them: call it first.
  void clearPadding(DataBuffer& row) const {
    int const pixelBits = DataModel::bitsPerPixel(dataModel()->bitsPerPixel());
    if (size().width % 64 * pixelBits % 64 != 0)
      std::memset(row.dataPtr() + bytesPerRow() - 8, 0, 8);
  }
};

}  // namespace Orvi
