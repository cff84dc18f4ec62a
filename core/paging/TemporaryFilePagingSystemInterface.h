#pragma once

#include "core/paging/PagingSystemInterface.h"

namespace Orvi {

class AddPagingVolumeInterface;
class FileSpecifier;

/// A paging system over page files on one or more disks.
class TemporaryFilePagingSystemInterface : public PagingSystemInterface {
 public:
  /// A size of 0 takes three quarters of what the disk has left.
  virtual bool addVolume(FileSpecifier const& file, long long numBytes, int& volume) = 0;
  /// Answers the size that now holds: what is in use stays.
  virtual long long setVolumeLimit(int volume, long long numBytes) = 0;
  /// Answers the previous one.
  virtual AddPagingVolumeInterface* setAddPagingVolumeInterface(
      AddPagingVolumeInterface* source) = 0;
};

}  // namespace Orvi
