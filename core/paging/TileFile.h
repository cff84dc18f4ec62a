#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "core/base/Size.h"
#include "core/model/DataModel.h"

namespace Orvi {

class FileReadDescriptor;
class SubRegionRowIteratorInterface;

/// The image file that a group's tiles are decoded from. Several threads can read it.
///
/// Other programs write over files in place. Then it is opened anew, and goes on if what
/// was read of it is still the same: nothing was, or it was only touched. Otherwise, and
/// when it has pixels of another number or kind, reading throws a
/// FileDescriptorException.
class TileFile : public std::enable_shared_from_this<TileFile> {
 public:
  /// Neighbours in a tile row, one after the other.
  using Keep =
      std::function<void(int tileRow, int firstColumn, int count, unsigned char* tiles)>;

  /// Copies the descriptor. Throws when no part of the file can be read alone.
  TileFile(FileReadDescriptor const& file, DataModel::TileSize tileSize, Size const& size,
           DataModelAttributes::BitsPerPixel bitsPerPixel);
  ~TileFile();

  int tileRows() const { return tileRows_; }
  int tileColumns() const { return tileColumns_; }
  int tileBytes() const { return tileBytes_; }
  /// Whether each tile is made of tiles of the file, so that neighbours gain nothing by
  /// being read at once.
  bool hasStoredTiles() const;
  /// Whether tiles of the file hold several of these.
  bool hasLargerTiles() const;

  /// Decodes `count` neighbours of a tile row, one after the other. What can't be read is
  /// zero.
  void readTiles(int tileRow, int firstColumn, int count, unsigned char* tiles);
  /// Decodes all that the file's larger tiles hold of these and their neighbours, or the
  /// whole image, and gives it to `keep`.
  void readWithOthers(int tileRow, int firstColumn, int count, bool wholeImage,
                      Keep const& keep);

 private:
  /// Doesn't change once it is open.
  struct Opened;
  struct Region {
    int firstRow, firstColumn, rows, columns;  // of tiles
  };
  /// What a tile was like when it was read.
  struct Witness {
    int tileRow, column;
    std::size_t hash;
  };

  std::shared_ptr<Opened> opened() const;
  /// Calls `read(opened)`, and again when the file was written over.
  template <typename Read>
  void whileUnchanged(Read read);
  /// Ends such a call, unless the tiles are those of the file that was opened. Nobody may
  /// see them before.
  void confirm(Opened const& opened, int tileRow, int firstColumn, int count,
               unsigned char const* tiles);
  void openAnew(std::shared_ptr<Opened> const& writtenOver);
  std::size_t hashOf(unsigned char const* tile) const;

  void decode(Opened const& opened, int tileRow, int firstColumn, int count,
              unsigned char* tiles) const;
  void joinStoredTiles(Opened const& opened, int tileRow, int firstColumn, int count,
                       unsigned char* tiles) const;
  /// Reads a tile row after the other into `tiles`. `use` is told which one is there.
  template <typename Use>
  void readRows(SubRegionRowIteratorInterface& rows, Region const& region,
                unsigned char* tiles, Use use) const;

  Size const size_;
  int edge_;
  int tileRows_, tileColumns_;
  int tileBytes_, tileRowBytes_;

  mutable std::mutex lock_;
  std::shared_ptr<Opened> opened_;  // under lock_, as are the next ones
  int timesOpenedInVain_ = 0;
  std::vector<Witness> witnesses_;  // of every so many tiles
  std::uint64_t tilesRead_ = 0;
  std::uint64_t tilesAWitness_ = 1;
};

}  // namespace Orvi
