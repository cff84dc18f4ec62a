#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/image/Ink.h"
#include "core/pipeline/ImageFilter.h"
#include "core/transform/RowPixel.h"

namespace Orvi {

class RowComposer;

/// Nearest-neighbour scaling of any pixels. In a bitonal image that gets smaller the ink
/// wins over its neighbours and over the rows in between, so that thin lines survive.
class Scale : public ImageFilter {
 public:
  /// Not valid, and the input untouched, when either size is empty.
  Scale(RowProviderInterface* input, Size const& size, Ink ink = Ink::Dark);
  ~Scale() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  /// Reads on until the input row buffer holds the row `wanted`.
  void readRow(int wanted);
  /// The same, but the rows on the way leave their thin lines in it.
  void mergeRows(int last);
  void passRows(int end, DataBuffer& dropped);
  void scaleRow(DataBuffer& row);

  DataBuffer inputRow_;
  DataBuffer nextRow_;                  // while rows are merged
  DataBuffer scaledRow_;                // where output rows repeat it
  std::unique_ptr<RowPixel> rowPixel_;  // where the width changes
  RowComposer* composer_ = nullptr;     // the input, when it can leave rows out
  Scaler rows_;
  int lastRow_ = -1;
  int rowsDone_ = 0;
  int mergeStep_ = 0;  // of the rows on the way, every how manieth is merged; 0 is none
  bool zeroIsInk_ = false;
  bool complements_ = false;  // for the row pixel, which keeps set bits
};

}  // namespace Orvi
