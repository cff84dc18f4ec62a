#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/image/Image.h"
#include "core/pipeline/RowProviderInterface.h"
#include "filters/clip/SpanShape.h"

namespace InternalFilters {

/// The pixels of an image that differ from a key. With more than 32 bits a pixel there
/// are none. It intersects the shapes before it.
class StencilClip : public OrviFilters::SpanShape {
 public:
  /// Takes a copy of the image, which shares its tiles.
  StencilClip(Orvi::Image const* stencil, Orvi::ImagePixel key);

  StencilClip* clone() const override;
  Mode mode() override;
  void end() override;

  // For each pixel size: moves `column` to the next run of the current row, if there is
  // one, and tells its length.
  bool getNextRunOne(int& column, int& count) const;
  bool getNextRunEight(int& column, int& count) const;
  bool getNextRunSixteen(int& column, int& count) const;
  bool getNextRunThirtytwo(int& column, int& count) const;

 private:
  void findSpans(int row) override;
  bool getNextRun(int& column, int& count) const;
  template <typename Pixel>
  bool getNextRunOf(int& column, int& count) const;

  Orvi::Image stencil_;
  Orvi::ImagePixel key_;
  int width_ = 0;
  Orvi::DataModel::BitsPerPixel pixelSize_ = Orvi::DataModel::Bits1;
  Orvi::DataBuffer row_;
  std::unique_ptr<Orvi::RowProviderInterface> reader_;  // while it runs
};

}  // namespace InternalFilters
