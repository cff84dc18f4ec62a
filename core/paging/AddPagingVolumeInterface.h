#pragma once

namespace Orvi {

class FileSpecifier;

/// A client's answer to a full page file.
class AddPagingVolumeInterface {
 public:
  virtual ~AddPagingVolumeInterface() = default;
  /// Names a file for at least `bytesNeeded` more bytes, and its size; 0 takes most of
  /// what its disk has left. False when there is none.
  virtual bool addVolume(int bytesNeeded, FileSpecifier& file,
                         long long& volumeBytes) = 0;
};

}  // namespace Orvi
