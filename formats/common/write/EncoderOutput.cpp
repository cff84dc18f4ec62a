#include "formats/common/write/EncoderOutput.h"

#include <utility>

namespace CodecSupport {

EncoderOutput::EncoderOutput(Orvi::FileSpecifier const& file) {
  file_.createOrThrow(file);
}

EncoderOutput::~EncoderOutput() {
  if (client_) quietly([this] { client_->close(); });
}

void EncoderOutput::complete() {
  if (!tryToComplete()) failCorrupt();
}

bool EncoderOutput::tryToComplete() {
  if (!(client_ ? client_->reset() : file_.complete())) return false;
  if (client_) std::exchange(client_, nullptr)->close();
  return true;
}

}  // namespace CodecSupport
