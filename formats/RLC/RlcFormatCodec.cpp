/*
 * Tells run-length coded drawings from other files by reading their rows as a trial, and creates
 * the readers for them. `isDecodableFile` first looks for a directory at the end of the file, then
 * has `scanGoodRlc` check the size in the header and the rows behind it. Whether there is a
 * directory decides how strict that check is and how its failure is reported.
 */
#include "formats/RLC/RlcFormatCodec.h"

#include <algorithm>
#include <limits>

#include "formats/common/CodecSupport.h"
#include "formats/RLC/RlcProperties.h"
#include "formats/RLC/RlcReadFile.h"
#include "formats/RLC/RlcRowIterator.h"

namespace {

// Runs must be in ascending order and may touch but not overlap: with 10 columns, 2-5 and 5-8
// pass, while 2-5 and 4-8 don't. The end of the data is tested last, and so also covers a count
// that was cut off.
bool hasGoodRuns(CodecSupport::ByteReader& reader, int count, int columns) {
  int end = 0;
  for (int i = 0; i < count; ++i) {
    int const previousEnd = end;
    int const start = Rlc::takeWord(reader);
    end = Rlc::takeWord(reader);
    if (start < previousEnd || end < start || end > columns) return false;
  }
  return !reader.hasEnded();
}

/// The format has no signature: only its rows tell it from others.
bool scanGoodRlc(Drawing::Stream& stream, std::int64_t fileSize, bool hasDirectory) {
  // An unreadable header becomes a size of zero, which the next test refuses.
  auto const size = Drawing::readFileHeader(stream).value_or(Orvi::Size());
  int const rows = size.height, columns = size.width;
  // Even a blank row takes two bytes for its count. The limit on the sides is tested first, so `2
  // * rows` can't overflow.
  if (std::min(rows, columns) < 1 ||
      std::max(rows, columns) > std::numeric_limits<std::int16_t>::max() ||
      fileSize < 2 * rows)
    return false;
  // A directory and its records can be far longer than a small raster.
  if (!hasDirectory && fileSize > std::int64_t{2} * rows * (columns + 1)) return false;

  // With a directory a part is enough: 1000 rows have 250 checked, 300 have 100, and 50 have all
  // 50.
  int const checkedRows = hasDirectory ? std::min(rows, std::max(rows / 4, 100)) : rows;
  CodecSupport::ByteReader reader(stream, Drawing::fileHeaderBytes);
  for (int row = 0; row < checkedRows; ++row) {
    int const count = Rlc::takeWord(reader);
    // A single blank row is only two zero bytes, too little to tell the format by.
    if ((count == 0 && checkedRows == 1) || !hasGoodRuns(reader, count, columns))
      return false;
  }
  return true;
}

}  // namespace

bool RlcFormatCodec::getRlcPropertyName(RlcPropertyId id,
                                        Orvi::StringBuffer& name) const {
  return RlcLocal::getPropertyName(id, name);
}

Orvi::ReadImageFileInterface* RlcFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new RlcReadFile(*this, file, finder);
}

bool RlcFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  return RlcLocal::hasProperty(identifier, name) ||
         CodecBase::isSupportedProperty(identifier, name);
}

int RlcFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    if (!stream) return NotThisFormat;
    bool const hasDirectory =
        Drawing::readDirectory(*stream, Drawing::RlcCode).has_value();
    if (scanGoodRlc(*stream, stream->size(), hasDirectory)) return Decodable;
    // The directory already names this format, so bad rows mean damage and not another format.
    return hasDirectory ? DamagedFile : NotThisFormat;
  });
}

Orvi::ReadImageFileInterface* RlcFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  return new RlcReadFile(*this, stream);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* rlcApiVersion() {
  static auto const& gRlcVersion = *new RlcFormatCodecApiVersion;
  return &gRlcVersion;
}
