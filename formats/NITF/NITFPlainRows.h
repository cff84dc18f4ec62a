#pragma once

#include <cstdint>
#include <vector>

#include "formats/common/io/FormatStreamIo.h"
#include "formats/NITF/NITFImageHeader.h"

/// Some columns of the rows of an uncompressed image. A row lies in the file in many
/// small pieces, so it fetches several rows of each block at once.
class NITFPlainRows {
 public:
  /// `band` can be NITFLocal::compositeBand. Columns can reach to the end of the blocks.
  NITFPlainRows(FormatStreamIo const& stream, NITFImageHeader const& image, int band,
                int firstColumn, int lastColumn);

  bool hasColumns(int first, int last) const {
    return first == firstColumn_ && last == lastColumn_;
  }
  /// Writes a row as NITFDataSet::ReadLine does, packed samples from `firstBit` on. Rows
  /// up to `lastRow` are likely to follow. False when it can't be read.
  bool read(int row, int lastRow, std::uint8_t* destination, int firstBit = 0);

  /// Sets `count` such pixels to what blocks that are left out show.
  static void fillWithPad(NITFImageHeader const& image, int band, std::uint8_t* pixels,
                          std::int64_t count);

 private:
  /// The columns that lie in one block.
  struct Piece {
    int blockColumn;
    int skipped;  // columns of the block before them
    int count;
    /// For each band the bit of `stored_` at which they start in `firstRow_`; negative
    /// when the block is left out.
    std::int64_t starts[3];
  };
  struct Range {
    std::int64_t start, end;  // bytes of the file
  };

  int rowsWorthReading(int row, int lastRow) const;
  bool fetch(int row, int count);
  bool fetchPiece(Piece& piece, int row, int count);
  bool append(Range range);
  void copySamples(std::int64_t start, int count, std::uint8_t* destination,
                   int bit) const;
  void compose(Piece const& piece, std::int64_t rowStart, std::uint8_t* pixels) const;

  FormatStreamIo const& stream_;
  std::int64_t const fileSize_;
  NITFImageHeader const& image_;
  std::vector<int> bands_;
  int const firstColumn_;
  int const lastColumn_;
  int const bitsPerUnit_;  // of the header's offsets
  std::int64_t const pixelBits_;
  std::int64_t const lineBits_;
  std::vector<Piece> pieces_;

  std::vector<std::uint8_t> stored_;
  std::size_t storedBytes_ = 0;  // in use
  int firstRow_ = 0;
  int numRows_ = 0;
  bool isCutShort_ = false;
};
