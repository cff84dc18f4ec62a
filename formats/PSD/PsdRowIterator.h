#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "core/base/Size.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/PSD/libPSD/PSDFile.h"

/// Decodes all planes when it begins, and throws there when they are damaged. It is
/// `getRow` that moves on to the next row.
class PsdRowIterator : public CodecSupport::RegionRowIteratorBase<> {
 public:
  static constexpr int mergedImage = -1;

  struct Source {
    std::shared_ptr<tenv::libPSD::PSDFile> document;
    int rows, columns;
    int depth;  // 8 or 16
    int layer;  // or mergedImage
    int mnChannels;
  };

  /// Whether its rows fit an int, and four planes 32 bits. Only such a source is given to
  /// an iterator.
  static bool validate(Source const& source, int samplesPerPixel);

  bool incrementRowPointer() override { return true; }
  int numRows() override;
  int numColumns() override;
  bool beginReadingRows() override;
  /// It changes the two numbers above, and no pixel.
  virtual void setScaledSize(Orvi::Size const& size);
  virtual void resetScaleFactor();

 protected:
  PsdRowIterator(Source source, int samplesPerPixel);

  /// Delivers the region's columns of the current row, one sample from each of the first
  /// planes.
  template <int samplesPerPixel>
  void deliverRow(Orvi::DataBuffer& row);

 private:
  std::span<std::uint8_t> plane(int index) const;
  bool readMergedImage();
  bool readLayer();

  Source source_;
  int samplesPerPixel_;
  std::size_t planeBytes_;
  std::unique_ptr<std::uint8_t[]> planes_;  // four; 16-bit samples are big-endian
  std::optional<Orvi::Size> scaledSize_;
};

/// Red, green, blue and alpha, of three or four channels.
class PsdRowIterator24_32 : public PsdRowIterator {
 public:
  explicit PsdRowIterator24_32(Source const& source) : PsdRowIterator(source, 4) {}
  void getRow(Orvi::DataBuffer* row) override;
};

/// The grey of one or two channels.
class PsdRowIterator_GrayScale : public PsdRowIterator {
 public:
  explicit PsdRowIterator_GrayScale(Source const& source) : PsdRowIterator(source, 1) {}
  void getRow(Orvi::DataBuffer* row) override;
};
