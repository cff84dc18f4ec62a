#pragma once

#include <cstdint>
#include <memory>

#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/blit/RowStitcher.h"
#include "core/pipeline/WholeRows.h"

namespace Orvi {

class StaticImage;

/// The rows of a region of an image that lies in a client's buffer.
class StaticImageRowComposer : public WholeRows {
 public:
  StaticImageRowComposer(StaticImage const* image, Size const& size, Offset const& offset,
                         Orientation orientation);
  ~StaticImageRowComposer() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  Size size() const override;
  DataModel const* dataModel() const override;
  bool isValid() const override;

 private:
  unsigned char* turnedColumn();

  StaticImage const* const image_;
  bool const columns_;
  Size size_;
  Offset const offset_;
  std::int32_t delivered_ = 0;
  std::int32_t line_ = 0;  // the next row or column of the image
  std::int32_t step_ = 1;
  std::unique_ptr<RowStitcher> stitcher_;
  // Neighbouring columns as rows.
  DataBuffer turned_;
  std::int32_t firstTurned_ = 0;
  std::int32_t numTurned_ = 0;
};

}  // namespace Orvi
