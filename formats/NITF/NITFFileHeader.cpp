/*
 * Reads the file's header and works out from it where each segment lies. The constructor checks
 * the version, then read() loads the header's bytes, fills the metadata and adds up the segment
 * table. Only a header that passes goes on to the RPF location table and, through it, to the
 * compression tables, and these two may be absent without making the file invalid. Damage met in
 * read() is thrown and ends in the constructor, which empties the object.
 */
#include "formats/NITF/NITFFileHeader.h"

#include <algorithm>
#include <array>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"
#include "formats/NITF/NITFImageHeader.h"
#include "formats/NITF/NITFText.h"

using CodecSupport::equalsIgnoringCase;
using CodecSupport::loadBig;
using CodecSupport::readAt;
using namespace NITFLocal;

namespace {

// These arrays are the layout itself: widths and order decide where each later field is read.
constexpr NITFField firstFields[] = {
    {9, "NITF_FHDR"}, {2, "NITF_CLEVEL"},  {4, "NITF_STYPE"},  {10, "NITF_OSTAID"},
    {14, "NITF_FDT"}, {80, "NITF_FTITLE"}, {1, "NITF_FSCLAS"},
};
constexpr NITFField securityFields21[] = {
    {2, "NITF_FSCLSY"}, {11, "NITF_FSCODE"}, {2, "NITF_FSCTLH"},  {20, "NITF_FSREL"},
    {2, "NITF_FSDCTP"}, {8, "NITF_FSDCDT"},  {4, "NITF_FSDCXM"},  {1, "NITF_FSDG"},
    {8, "NITF_FSDGDT"}, {43, "NITF_FSCLTX"}, {1, "NITF_FSCATP"},  {40, "NITF_FSCAUT"},
    {1, "NITF_FSCRSN"}, {8, "NITF_FSSRDT"},  {15, "NITF_FSCTLN"},
};
constexpr NITFField securityFields20[] = {
    {40, "NITF_FSCODE"}, {40, "NITF_FSCTLH"}, {40, "NITF_FSREL"},
    {20, "NITF_FSCAUT"}, {20, "NITF_FSCTLN"},
};
constexpr NITFField copyFields[] = {
    {5, "NITF_FSCOP"}, {5, "NITF_FSCPYS"}, {1, "NITF_ENCRYP"}};

// The first fields take 120 bytes and the security fields of version 2.0 another 160, so the
// downgrade starts at 280.
constexpr int downgradePosition = 280;
// describe() ends at byte 342 in both versions when there is no downgrade event. The header's
// length stands 12 bytes further on.
constexpr int plainLengthPosition = 354;
constexpr int lengthWidth = 6;
constexpr int countWidth = 3;
constexpr std::size_t vqTableBytes = 4096 * 4;

std::string textAt(Orvi::SeekableDataStreamInterface& stream, int position, int width) {
  auto const bytes = NITFFieldReader::load(stream, position, width);
  return {bytes.begin(), bytes.end()};
}

/// Three bytes as "%3d,%3d,%3d".
std::string colourText(std::string_view bytes) {
  std::string text;
  // Unsigned, so that levels above 127 don't turn negative.
  for (unsigned char const level : bytes) {
    if (!text.empty()) text += ',';
    text += CodecSupport::formatFixed(level, 0, 3);
  }
  return text;
}

}  // namespace

// The special members are defined here because the unique_ptr members need the complete
// NITFImageHeader and NITFText to delete them, and the header file only declares those.
NITFSegmentInfo::NITFSegmentInfo() = default;
NITFSegmentInfo::NITFSegmentInfo(NITFSegmentInfo&&) noexcept = default;
NITFSegmentInfo& NITFSegmentInfo::operator=(NITFSegmentInfo&&) noexcept = default;
NITFSegmentInfo::~NITFSegmentInfo() = default;

NITFFileHeader::NITFFileHeader(Orvi::SeekableDataStreamInterface* stream) {
  std::array<std::uint8_t, 9> version;
  // A stream shorter than the version text leaves the object as default-constructed, hence
  // invalid.
  if (!stream || !readAt(*stream, 0, version)) return;
  version_.assign(version.begin(), version.end());
  // Most files that are asked about are no NITF files: they cost no exception.
  isValid_ = CodecSupport::startsWithIgnoringCase(version_, "NITF02") &&
             NITFFieldReader::succeeds([&] { read(*stream); });
  // read() may have thrown halfway, with metadata and segments partly filled, so everything is
  // dropped.
  if (!isValid_)
    reset();
  else if (LoadLocationTable(stream))
    LoadVQTables(stream);
}

void NITFFileHeader::read(Orvi::SeekableDataStreamInterface& stream) {
  // The header's length has to be known before the header can be loaded, so these fields come
  // straight from the stream. A downgrade event in version 2.0 pushes the length from byte 354 to
  // 394.
  int lengthPosition = plainLengthPosition;
  if (isVersion20() &&
      textAt(stream, downgradePosition, 6) == NITFFieldReader::downgradeByEvent)
    lengthPosition += NITFFieldReader::eventWidth;
  int const length = CodecSupport::intOf(textAt(stream, lengthPosition, lengthWidth));
  bytes_ = NITFFieldReader::load(stream, 0, length);

  NITFFieldReader fields(bytes_);
  // Other versions that begin with NITF02 get no metadata, as their layout isn't described here.
  if (isVersion20() || isVersion21()) describe(fields);
  // A table that runs past the header's end fails here.
  fields.seek(readSegmentTable(&stream, lengthPosition + lengthWidth));
  // The records are a view into bytes_, so bytes_ must not be changed on its own afterwards.
  // Moving the whole object keeps the buffer and the view together.
  userData_ = fields.extensionArea();
}

void NITFFileHeader::describe(NITFFieldReader& fields) {
  fields.describe(metadata_, firstFields);
  if (isVersion21()) {
    fields.describe(metadata_, securityFields21);
    fields.describe(metadata_, copyFields);
    metadata_.set("NITF_FBKGC", colourText(fields.text(3)));
  } else {
    fields.describe(metadata_, securityFields20);
    fields.describeDowngrade(metadata_, "NITF_FSDWNG", "NITF_FSDEVT");
    fields.describe(metadata_, copyFields);
  }
  metadata_.set("NITF_ONAME", fields.text(isVersion21() ? 24 : 27));
  metadata_.set("NITF_OPHONE", fields.text(18));
}

int NITFFileHeader::readSegmentTable(Orvi::SeekableDataStreamInterface* stream,
                                     int offset) {
  // The first segment starts right behind the header. The groups are collected in file order, as
  // each moves both the place in the table and the place in the file.
  auto fileOffset = static_cast<std::int64_t>(bytes_.size());
  auto const collect = [&](SegmentType type, char const* tag, int subheaderWidth,
                           int dataWidth) {
    offset = CollectSegmentInfo(stream, offset, type, tag, subheaderWidth, dataWidth,
                                &fileOffset);
  };
  collect(ImageSegment, "IM", 6, 10);
  if (isVersion21()) {
    collect(GraphicSegment, "SY", 4, 6);
    offset += countWidth;  // NUMX, which is reserved
  } else if (isVersion20()) {
    collect(SymbolSegment, "SY", 4, 6);
    collect(LabelSegment, "LA", 4, 3);
  } else {
    // For other versions the table is followed no further than the images.
    return offset;
  }
  collect(TextSegment, "TE", 4, 5);
  collect(DataExtensionSegment, "DE", 4, 9);
  collect(ReservedExtensionSegment, "RE", 4, 7);
  return offset;
}

int NITFFileHeader::CollectSegmentInfo(Orvi::SeekableDataStreamInterface* stream,
                                       int offset, SegmentType type, char const*,
                                       int subheaderWidth, int dataWidth,
                                       std::int64_t* fileOffset) {
  int const count = CodecSupport::intOf(textAt(*stream, offset, countWidth));
  offset += countWidth;
  // Two images with widths 6 and 10 take 32 bytes behind the 3 of the count. A negative count
  // gives a negative length, which load() refuses.
  auto const lengths =
      NITFFieldReader::load(*stream, offset, count * (subheaderWidth + dataWidth));
  NITFFieldReader fields(lengths);
  for (int i = 0; i < count; ++i) {
    NITFSegmentInfo& segment = segments_.emplace_back();
    segment.type = type;
    // Segments lie back to back. From 404, a subheader of 439 bytes puts the data at 843, and
    // 10000 bytes of data put the next segment at 10843. length() throws on negative values, so
    // the offsets can't run backwards.
    segment.subheaderStart = *fileOffset;
    segment.subheaderLength = fields.length(subheaderWidth);
    segment.dataStart = segment.subheaderStart + segment.subheaderLength;
    segment.dataLength = fields.length(dataWidth);
    *fileOffset = segment.dataStart + segment.dataLength;
  }
  return offset + static_cast<int>(lengths.size());
}

bool NITFFileHeader::LoadLocationTable(Orvi::SeekableDataStreamInterface* stream) {
  constexpr int recordBytes = 10;
  auto const extension = NITFUtil::findWholeTRE(userData_.records, "RPFHDR", 48);
  if (!extension) return false;
  // The last 4 of the 48 bytes asked for, the section's place counted from the start of the file.
  std::int64_t const section = loadBig<std::uint32_t>(extension->data() + 44);
  std::array<std::uint8_t, 14> head;
  if (section == 0 || !readAt(*stream, section, head)) return false;
  // The count has 16 bits, which limits this to 655350 bytes.
  std::vector<std::uint8_t> records(recordBytes * loadBig<std::uint16_t>(&head[6]));
  if (!readAt(*stream, section + std::ssize(head), records)) return false;

  // Replaced only after all records have been read, so a failed call leaves the old table alone.
  locations_.clear();
  for (std::size_t at = 0; at < records.size(); at += recordBytes)
    locations_.push_back({.id = loadBig<std::uint16_t>(&records[at]),
                          .offset = loadBig<std::uint32_t>(&records[at + 6]),
                          .length = loadBig<std::uint32_t>(&records[at + 2])});
  return true;
}

bool NITFFileHeader::LoadVQTables(Orvi::SeekableDataStreamInterface* stream) {
  // Tables once loaded are kept, and a further call reads nothing.
  if (!vqTables_.empty()) return true;
  NITFLocation const* const section = findLocation(NITFLocation::CompressionLookup);
  if (!section || section->offset == 0) return false;
  // Filled locally and moved in at the end, so that a failure partway leaves vqTables_ empty.
  std::vector<std::uint8_t> tables(numVQTables * vqTableBytes);
  for (int i = 0; i < numVQTables; ++i) {
    // Behind the section's head, a record for each table ends with where that lies.
    std::array<std::uint8_t, 14> record;
    // The record of table 2 is at offset + 34. Its last 4 bytes count from the start of the
    // section, not of the file.
    if (!readAt(*stream, section->offset + 6 + i * std::ssize(record), record) ||
        !readAt(*stream, section->offset + loadBig<std::uint32_t>(&record[10]),
                std::span(tables).subspan(i * vqTableBytes, vqTableBytes)))
      return false;
  }
  vqTables_ = std::move(tables);
  return true;
}

bool NITFFileHeader::isVersion20() const {
  return equalsIgnoringCase(version_, "NITF02.00");
}

bool NITFFileHeader::isVersion21() const {
  return equalsIgnoringCase(version_, "NITF02.10");
}

int NITFFileHeader::getSegmentCount(SegmentType type) const {
  return static_cast<int>(std::ranges::count(segments_, type, &NITFSegmentInfo::type));
}

// The index runs over the segments of all types together, not within the one type.
NITFSegmentInfo const* NITFFileHeader::findSegment(int index, SegmentType type) const {
  bool const exists = index >= 0 && index < getSegmentCount();
  return exists && segments_[index].type == type ? &segments_[index] : nullptr;
}

// The pointer leads into locations_ and is good until the table is loaded again or the header is
// reset.
NITFLocation const* NITFFileHeader::findLocation(int id) const {
  auto const found = std::ranges::find(locations_, id, &NITFLocation::id);
  return found != locations_.end() ? &*found : nullptr;
}

unsigned char const* NITFFileHeader::getVQLUT(int index) const {
  if (vqTables_.empty() || index < 0 || index >= numVQTables) return nullptr;
  return &vqTables_[index * vqTableBytes];
}
