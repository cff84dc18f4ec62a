#pragma once

#include <string>

namespace CodecSupport {

/// A file written beside the one whose place it takes when it is complete, so that a
/// failed write costs nobody the old one.
class ReplacementFile {
 public:
  ReplacementFile() = default;
  ReplacementFile(ReplacementFile const&) = delete;
  ReplacementFile& operator=(ReplacementFile const&) = delete;
  /// Closes it, and removes it unless it took its place.
  ~ReplacementFile();

  /// False when `path` can't be written. A link is followed, not replaced. A file that
  /// is replaced keeps its permissions; a new one gets those of `permissions` that the
  /// user gives new files.
  bool create(std::string const& path, unsigned int permissions = 0666);
  /// Open for reading and writing, also after `takePlace`.
  int descriptor() const { return descriptor_; }
  /// False when bytes did not reach the file.
  bool isStored() const;
  /// False when bytes did not reach the file, or it can't have the name. It can be asked
  /// again after more was written.
  bool takePlace();

 private:
  int descriptor_ = -1;
  std::string path_;
  std::string temporary_;  // empty once it has the other name
};

}  // namespace CodecSupport
