#pragma once

#include "core/pipeline/ImageFilter.h"

namespace testsupport {

/// Inverts colours, but not rows.
class InvertedColors : public Orvi::ImageFilter {
 public:
  explicit InvertedColors(Orvi::RowProviderInterface* input) {
    connectInput(input);
    init(input->size());
  }
  void getNextRow(Orvi::DataBuffer& row) override { input(0)->getNextRow(row); }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }
  void convertColor(Orvi::ImagePixel& color) const override {
    for (unsigned char& byte : color.value) byte = ~byte;
  }
};

}  // namespace testsupport
