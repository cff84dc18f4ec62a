#pragma once

#include <cstdint>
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

/// Writes more bytes than an int counts, too. False when some didn't arrive.
bool writeBytes(Orvi::DataStreamInterface& stream, void const* bytes, std::int64_t count);

}  // namespace CodecSupport
