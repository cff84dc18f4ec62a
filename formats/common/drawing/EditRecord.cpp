/*
 * Turns a block of raster edits in a file into records. `readEditRecords` checks the block against
 * the stream, reads it in one go and has `recordAt` decode each piece; pieces that it rejects are
 * dropped, so the result can be shorter than the entry's count.
 */
#include "formats/common/drawing/EditRecord.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"

using CodecSupport::loadLittle;

namespace Drawing {

namespace {

// 8 bytes of codes, then 20 doubles: 8 + 20 * 8 = 168.
constexpr int recordBytes = 168;

std::optional<EditRecord> recordAt(std::uint8_t const* bytes) {
  int const shape = bytes[0], operationCode = bytes[1];
  if (shape > EditRecord::Arc || (operationCode != 0 && operationCode != 4))
    return std::nullopt;
  EditRecord record;
  record.shape = static_cast<EditRecord::EditShape>(shape);
  record.operation = operationCode == 0 ? EditRecord::Operation0 : EditRecord::Operation1;
  // Checked for polygons only; other shapes keep whatever number the file has.
  record.numPoints = loadLittle<std::int16_t>(bytes + 2);
  if (shape == EditRecord::Polygon &&
      (record.numPoints < 1 || record.numPoints > EditRecord::mostPoints))
    return std::nullopt;
  for (std::size_t i = 0; i < record.values.size(); ++i)
    record.values[i] = loadLittle<double>(bytes + 8 + 8 * i);
  return record;
}

}  // namespace

std::optional<std::vector<EditRecord>> readEditRecords(Stream& stream,
                                                       DirectoryEntry const& entry,
                                                       std::int64_t blockBytes) {
  // Subtracting the position, rather than adding it to `blockBytes`, can't overflow.
  if (entry.position < 0 || blockBytes < 0 ||
      blockBytes > CodecSupport::streamSize(stream) - entry.position)
    return std::nullopt;
  // The block limits the count: 5 records announced in 400 bytes become 400 / 168 = 2. A negative
  // count becomes 0.
  auto const count =
      std::clamp<std::int64_t>(entry.recordCount, 0, blockBytes / recordBytes);
  std::vector<std::uint8_t> block(count * recordBytes);
  if (!CodecSupport::readAt(stream, entry.position, block)) return std::nullopt;
  std::vector<EditRecord> records;
  for (std::size_t start = 0; start < block.size(); start += recordBytes)
    if (auto const record = recordAt(&block[start])) records.push_back(*record);
  return records;
}

}  // namespace Drawing
