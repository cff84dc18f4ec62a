#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/base/Point2d.h"
#include "core/base/Size.h"
#include "core/codec/SeekableDataStreamInterface.h"

/// Where a drawing lies, and in which colour it is shown.
struct image_parms {
  Orvi::Point2d insertion;
  double scale = 0;
  double pixelSize = 0;  // in spite of its name, pixels per inch
  double degrees = 0;    // added to the quarter turns
  int quarterTurns = 0;
  int colorIndex = 0;
  std::string name;  // of a referenced image
};

struct raster_header {
  Orvi::Size size;
  image_parms parameters;
};

/// The container of RLC and IG4 files: the size, the raster, records anywhere, and at the
/// very end a directory of them. What a file doesn't hold whole is answered as none.
namespace Drawing {

using Stream = Orvi::SeekableDataStreamInterface;

constexpr int fileHeaderBytes = 4;
constexpr int trailerBytes = 504;

enum FormatCode : std::uint16_t { RlcCode = 2, Ig4Code = 5 };

struct DirectoryEntry {
  enum Type : std::int16_t {
    EndOfData = 1,
    RasterHeader = 2,
    StripTable = 3,
    ImageReference = 4,
    RasterEdits = 5,
  };

  Type type;
  int recordCount;  // of edits
  std::int32_t position;
  std::int64_t value;  // the end of the data, or the bytes of the edits
};

/// The last bytes of a file, taken for a directory.
struct Trailer {
  bool isDirectoryOf(FormatCode code) const { return isSigned && formatCode == code; }

  bool isSigned = false;
  std::uint16_t formatCode = 0;
  std::vector<DirectoryEntry> entries;
};

struct StripTable {
  int rowsPerStrip = 0;
  std::vector<std::int32_t> positions;  // at least one
};

std::optional<Orvi::Size> readFileHeader(Stream& stream);
std::optional<Trailer> readTrailer(Stream& stream);
/// None unless the file ends in a directory of that format.
std::optional<std::vector<DirectoryEntry>> readDirectory(Stream& stream, FormatCode code);

std::optional<raster_header> readRasterHeader(Stream& stream,
                                              DirectoryEntry const& entry);
std::optional<image_parms> readImageParameters(Stream& stream,
                                               DirectoryEntry const& entry);
std::optional<StripTable> readStripTable(Stream& stream, DirectoryEntry const& entry);

}  // namespace Drawing
