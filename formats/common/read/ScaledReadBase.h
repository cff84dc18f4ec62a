#pragma once

#include <cstdint>
#include <span>

#include "core/base/Size.h"
#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"

namespace CodecSupport {

/// A frame whose decoder delivers any region at any smaller size.
class ScaledFrameBase : public ReadFrameBase, public Orvi::SubSamplingInterface {
 public:
  bool isSupportedAccessMethod(AccessMethod method) const override;
  bool getAvailableResolution(Orvi::Size const& full, Orvi::Size const& wanted,
                              Orvi::Size& nearest, Orvi::Size& toRead) override;

 protected:
  /// Describes 8-bit grey for 8 bits used, else 32-bit colour.
  void setFormat(Orvi::Size size, int bitsUsed);
};

/// The rows of such a frame. A codec adds `getRow`, and a `beginReadingRows` that calls
/// this one before it asks its decoder.
class ScaledRowIteratorBase
    : public RegionRowIteratorBase<Orvi::SubSamplingRowIteratorInterface> {
 public:
  int rowBytes() override;
  int numRows() override;
  int numColumns() override;
  /// Throws when there is nothing in the region or at the scaled size.
  bool beginReadingRows() override;
  void setScaledSize(Orvi::Size const& size) override;
  void resetScaleFactor() override;

 protected:
  /// What `getRow` is to fill.
  struct Line {
    int number;  // from the top of the output
    std::span<std::uint8_t> pixels;
  };

  ScaledRowIteratorBase(int rows, int columns, int bitsUsed);

  [[noreturn]] static void refuseRegion();
  /// Clears the pixels and throws.
  [[noreturn]] static void failAt(Line const& line);
  /// The line after the last one, or a later one when rows were skipped. Throws when
  /// there is none, or `row` is too short for it.
  Line nextLine(Orvi::DataBuffer* row);
  /// The size that reading began with.
  Orvi::Size output() const { return output_; }

 private:
  int const pixelBytes_;
  Orvi::Size scaledSize_;
  bool isScaled_ = false;
  Orvi::Size output_;
  int firstRow_ = 0;
  int linesRead_ = 0;
};

}  // namespace CodecSupport
