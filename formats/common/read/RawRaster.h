#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"

/// For formats whose samples lie uncoded at known places of a file.
namespace CodecSupport {

/// A frame that is read by regions, and has neither transparency nor a channel order.
class RawFrameBase : public ReadFrameBase {
 public:
  bool isSupportedAccessMethod(AccessMethod method) const override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  /// Only a name of the same character width is found.
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
};

/// Reads of each row only what the region needs. That is the region at the time of
/// beginReadingRows; before, rows are empty.
class RawRowIterator : public RegionRowIteratorBase<> {
 public:
  bool beginReadingRows() override;

 protected:
  /// The stream stays the caller's.
  RawRowIterator(Orvi::SeekableDataStreamInterface& stream, int rows, int columns,
                 int rowBytes);

  /// Where the region's pixels go.
  std::span<std::uint8_t> pixelsOf(Orvi::DataBuffer& row, int pixelBytes) const;
  /// Reads the region's pixels of the stored row that begins at `rowStart` into `row`.
  /// When the file lacks some, clears them and throws "Corrupt image file".
  void readPixels(std::int64_t rowStart, int pixelBytes, Orvi::DataBuffer& row);
  /// The same for pixels of `storedBytes` that become pixels of `pixelBytes`: answers
  /// the stored ones, which last until `slot` is read again. One more byte can be read.
  std::uint8_t const* readStored(std::int64_t rowStart, int storedBytes,
                                 Orvi::DataBuffer& row, int pixelBytes, int slot = 0);
  /// Reads pixels of red, green and blue, and adds an alpha of 255.
  void readRgbPixels(std::int64_t rowStart, Orvi::DataBuffer& row);

  int firstColumn_ = 0;
  int columnCount_ = 0;

 private:
  void read(std::int64_t position, std::span<std::uint8_t> bytes,
            std::span<std::uint8_t> pixels);

  Orvi::SeekableDataStreamInterface& stream_;
  std::vector<std::vector<std::uint8_t>> slots_;
};

}  // namespace CodecSupport
