/*
 * Turns the fixed-width fields of a header into text, numbers and metadata. load() copies the
 * bytes out of the stream, and the readers then move one cursor over them through text(), so calls
 * have to follow the order of the fields. Views handed out point into those bytes, which must
 * outlive them.
 */
#include "formats/NITF/NITFFieldReader.h"

#include <algorithm>
#include <charconv>

#include "formats/common/CodecSupport.h"

using CodecSupport::failCorrupt;

std::vector<std::uint8_t> NITFFieldReader::load(Orvi::SeekableDataStreamInterface& stream,
                                                std::int64_t position,
                                                std::int64_t length) {
  // Checked against the bytes left in the stream before the allocation, so a damaged length can't
  // ask for a huge buffer.
  if (length < 0 || length > CodecSupport::streamSize(stream) - position) failCorrupt();
  std::vector<std::uint8_t> bytes(static_cast<std::size_t>(length));
  if (!CodecSupport::readAt(stream, position, bytes)) failCorrupt();
  return bytes;
}

std::string_view NITFFieldReader::text(std::int64_t width) {
  return cursor_.text(static_cast<std::uint64_t>(width));
}

std::string NITFFieldReader::trimmed(int width) {
  std::string field(text(width));
  return NITFUtil::TrimRight(field.data());
}

int NITFFieldReader::number(int width) { return CodecSupport::intOf(text(width)); }

int NITFFieldReader::positive(int width) {
  int const value = number(width);
  if (value < 1) failCorrupt();
  return value;
}

std::int64_t NITFFieldReader::length(int width) {
  // Not as an int: the data of an image have a length of ten digits.
  std::string_view field = text(width);
  // from_chars accepts neither blanks nor a plus sign. A field of nothing else becomes empty and
  // counts as 0.
  field.remove_prefix(std::min(field.find_first_not_of(" +"), field.size()));
  std::int64_t value = 0;
  std::from_chars(field.data(), field.data() + field.size(), value);
  if (value < 0) failCorrupt();
  return value;
}

NITFExtensionArea NITFFieldReader::extensionArea() {
  constexpr int overflowWidth = 3;
  // This length includes the overflow field: 00013 means 3 digits of overflow and 10 bytes of
  // records.
  std::int64_t const bytes = length(5);
  if (bytes == 0) return {};
  if (bytes < overflowWidth) failCorrupt();
  int const overflow = number(overflowWidth);
  return {text(bytes - overflowWidth), overflow};
}

void NITFFieldReader::describe(NITFUtil::StringList& metadata,
                               std::span<NITFField const> fields) {
  for (NITFField const& field : fields) metadata.set(field.name, text(field.width));
}

void NITFFieldReader::describeDowngrade(NITFUtil::StringList& metadata, char const* name,
                                        char const* eventName) {
  std::string_view const downgrade = text(downgradeByEvent.size());
  metadata.set(name, downgrade);
  // The event field exists only behind this mark, so reading it otherwise would shift all later
  // fields by 40 bytes.
  if (downgrade == downgradeByEvent) metadata.set(eventName, text(eventWidth));
}
