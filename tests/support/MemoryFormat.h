#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "core/base/Size.h"
#include "core/image/Orientation.h"
#include "core/model/DataModel.h"
#include "formats/common/CodecBase.h"

namespace testsupport {

/// A format for tests: every file there is holds the same image of plain data, which lies
/// in memory. It counts what is read of it.
class MemoryFormat : public CodecSupport::CodecBase<MemoryFormat> {
 public:
  static constexpr CodecSupport::CodecFacts facts{};

  /// How its frames can be read.
  enum Access { RowsOnly, SubRegions, SubSamples, Tiles };

  /// `rows` as `MemoryRows` takes them.
  MemoryFormat(Orvi::Size size, Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
               std::vector<std::uint8_t> rows, Access access);

  Orvi::Size const size;
  Orvi::DataModelAttributes::BitsPerPixel const bitsPerPixel;
  std::vector<std::uint8_t> const rows;
  Access const access;
  Orvi::Orientation orientation = Orvi::OrientationTopDown;
  int tileEdge = 64;
  /// Reading this row, or a tile with it, fails.
  std::atomic<int> damagedRow = -1;

  mutable std::atomic<int> openFiles = 0;
  mutable std::atomic<int> rowsRead = 0;
  mutable std::atomic<int> tilesRead = 0;

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const;
  int isDecodableFile(Orvi::FileSpecifier const&,
                      Orvi::FindFileInterface*) const override;
};

}  // namespace testsupport
