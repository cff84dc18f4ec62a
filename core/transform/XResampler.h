#pragma once

#include "core/base/DataBuffer.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

class RowComposer;

/// Lets what is stacked on a horizontal resampler skip rows without resampling them.
class XResampler {
 public:
  XResampler() = default;
  XResampler(XResampler const&) = delete;
  XResampler& operator=(XResampler const&) = delete;
  virtual ~XResampler();

  /// Passes over one row of the input, into `row` (a whole input row) when it has to be
  /// read.
  virtual void skipNextRow(DataBuffer& row);
  /// Remembers where the rows come from; the input stays its owner's.
  virtual void setInput(RowProviderInterface* input);

 private:
  RowProviderInterface* input_ = nullptr;
  RowComposer* composer_ = nullptr;  // the input, when it can leave rows out
};

}  // namespace Orvi
