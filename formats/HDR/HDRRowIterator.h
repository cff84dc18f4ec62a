#pragma once

#include <cstdint>
#include <memory>

#include "formats/common/RowIteratorBase.h"
#include "formats/HDR/HDRLoader.h"

class HDRRowIterator : public CodecSupport::RowIteratorBase {
 public:
  static constexpr int pixelBytes = 4 * sizeof(float);

  explicit HDRRowIterator(HDR::HDRLoader const& loader);

  void getRow(Orvi::DataBuffer* row) override;
  /// Decodes the whole picture, or throws.
  bool beginReadingRows() override;
  void doneReadingRows() override;

 private:
  HDR::HDRLoader loader_;
  std::unique_ptr<std::uint8_t[]> pixels_;  // as coded: a quarter of their floats
};
