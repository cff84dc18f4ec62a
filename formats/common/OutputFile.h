#pragma once

#include <string>

#include "core/base/FileSpecifier.h"
#include "formats/common/FormatStreamIo.h"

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
  FormatStreamIo& stream() { return stream_; }
  /// Flushes and closes. False when any byte did not reach the file.
  bool complete();

 private:
  FormatStreamIo stream_;
  std::string created_;  // path to remove, empty when there is none
};

}  // namespace CodecSupport
