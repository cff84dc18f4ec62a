#pragma once

#include "formats/common/CodecSupport.h"
#include "formats/common/io/OutputFile.h"

namespace CodecSupport {

/// Where one image goes from its first byte to its last: a new file, which stays only
/// when it was completed, or a client's stream, which is taken as it stands and closed.
class EncoderOutput {
 public:
  /// Throws when the file exists already or cannot be created.
  explicit EncoderOutput(Orvi::FileSpecifier const& file);
  explicit EncoderOutput(Orvi::DataStreamInterface& client) : client_(&client) {}
  ~EncoderOutput();

  Orvi::DataStreamInterface& stream() { return client_ ? *client_ : file_.stream(); }
  /// Flushes. Throws "Corrupt image file" when any byte did not arrive.
  void complete();
  /// The same, but answers false.
  bool tryToComplete();

 private:
  OutputFile file_;
  Orvi::DataStreamInterface* client_ = nullptr;
};

}  // namespace CodecSupport
