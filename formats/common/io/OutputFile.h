#pragma once

#include <string>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"

namespace CodecSupport {

/// A new file being written. It is removed again unless `complete` answered true, so that
/// a failed write does not block the next try.
class OutputFile {
 public:
  OutputFile() = default;
  OutputFile(OutputFile const&) = delete;
  OutputFile& operator=(OutputFile const&) = delete;
  ~OutputFile();

  /// False when the file exists already or cannot be created.
  bool create(Orvi::FileSpecifier const& file);
  /// The same, but throws "Bad File name. Cannot open file.".
  void createOrThrow(Orvi::FileSpecifier const& file);
  FormatStreamIo& stream() { return stream_; }
  /// Flushes and closes. False when any byte did not reach the file.
  bool complete();

 private:
  FormatStreamIo stream_;
  std::string created_;  // path to remove, empty when there is none
};

/// Calls `write` with the client's stream when there is one, else with that of the new
/// file. Answers whether it answered true and every byte arrived; only then the file
/// stays.
template <typename Stream, typename Write>
bool writeImage(Orvi::FileSpecifier const& file, Stream* client, Write write) {
  if (!client) {
    OutputFile output;
    return output.create(file) && write(output.stream()) && output.complete();
  }
  if (!client->open(Stream::Write)) return false;
  bool isWritten = false;
  try {
    isWritten = write(*client) && client->reset();
  } catch (...) {
    client->close();
    throw;
  }
  client->close();
  return isWritten;
}

}  // namespace CodecSupport
