/*
 * Skips an input row by telling a RowComposer to leave it out, else by reading it into the
 * caller's buffer.
 */
#include "core/transform/XResampler.h"

#include "core/image/rows/RowComposer.h"

namespace Orvi {

XResampler::~XResampler() = default;

void XResampler::setInput(RowProviderInterface* input) {
  input_ = input;
  composer_ = dynamic_cast<RowComposer*>(input);
}

void XResampler::skipNextRow(DataBuffer& row) {
  if (composer_)
    composer_->skipNextRow();
  else if (input_)
    input_->getNextRow(row);
}

}  // namespace Orvi
