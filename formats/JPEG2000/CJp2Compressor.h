#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/base/Size.h"
#include "core/codec/RowIteratorInterface.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/JPEG2000/Jp2GeoReference.h"

/// What a JP2 file is written with.
struct Jp2Parameters {
  Orvi::Size size;
  int bands = 1;  // 3: rows have a fourth byte, which is dropped
  int ratio = 1;  // of the pixels' bytes to the file's; 1: lossless
  std::optional<Jp2GeoReference> place = {};
};

/// Writes rows as a JP2 file in tiles, of which it holds one row.
class CJp2Compressor {
 public:
  CJp2Compressor(FormatStreamIo& output, Orvi::RowIteratorInterface& rows,
                 Jp2Parameters const& parameters);

  /// False when the rows were stopped. Throws when coding or writing fails.
  bool Compress();

 private:
  void writeBoxes();
  bool writeCodeStream();
  /// Splits a row into the bands of the tiles.
  void WriteReadLine(int row, std::span<std::uint8_t const> pixels);
  /// Of a tile, by its place across and a row of the image in it.
  Orvi::Size tileSize(std::size_t across, int row) const;

  FormatStreamIo& output_;
  Orvi::RowIteratorInterface& rows_;
  Jp2Parameters const& parameters_;
  std::vector<Orvi::DataBuffer> tiles_;  // band after band
};
