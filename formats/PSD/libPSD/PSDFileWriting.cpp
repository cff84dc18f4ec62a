/*
 * Writes a PSD file from front to back, with stage_ deciding which call may come next. setFileMeta
 * comes first, then setLayerMeta once for each layer, then writeChannel for each channel in the
 * order of the records, and last writeMergedImage; without layers the merged image follows at
 * once. Lengths that aren't known yet are written as placeholders, and writeLength returns to fill
 * them in. Calls that come out of turn are refused and write nothing.
 */
#include <algorithm>
#include <climits>

#include "formats/common/io/OutputFile.h"
#include "formats/PSD/libPSD/FileBytes.h"
#include "formats/PSD/libPSD/PackBitsEncoder.h"
#include "formats/PSD/libPSD/PSDFile.h"

namespace tenv::libPSD {

namespace {

using ConstBytes = PSDFile::ConstBytes;

constexpr int lengthBytes = sizeof(std::uint32_t);
// Holds the place of a length that is filled in later, and is also written where a length really
// is zero.
constexpr std::uint32_t noLength = 0;
constexpr std::size_t colourPlanes = 3;

/// One coded row, in a buffer that is used again.
class RowPacker {
 public:
  // A byte costs at most two coded bytes, and the extra two leave room for padding. The encoder
  // answers -1 when room runs out, which first() in pack couldn't take, so a row must not be
  // longer than `width`.
  explicit RowPacker(std::size_t width) : coded_(2 * (width + 1)) {}

  // The result points into coded_ and holds until the next call.
  ConstBytes pack(ConstBytes row) {
    return ConstBytes(coded_).first(
        PSDPackBitsEncode(row.data(), static_cast<int>(row.size()), coded_.data(),
                          static_cast<int>(coded_.size())));
  }

 private:
  std::vector<std::uint8_t> coded_;
};

/// The table has 16 bits for the length of a coded row.
bool canPack(ConstBytes plane, std::size_t rows) {
  std::size_t const width = rows > 0 ? plane.size() / rows : 0;
  // Up to a width of 32766 even the worst row fits, as 2 * 32767 = 65534. Wider rows are packed on
  // trial to learn their real length.
  if (2 * (width + 1) <= UINT16_MAX) return true;
  // RowPacker passes its capacity as an int: a width of 1073741823 would need 2147483648 bytes,
  // one more than an int holds.
  if (width >= INT_MAX / 2) return false;
  RowPacker packer(width);
  for (std::size_t row = 0; row < rows; ++row)
    if (packer.pack(plane.subspan(row * width, width)).size() > UINT16_MAX) return false;
  return true;
}

/// How many channels come before a transparency.
int numColours(std::uint16_t colorMode) {
  switch (colorMode) {
    case PSDFileMeta::GreyMode:
    case PSDFileMeta::DuotoneMode:
      return 1;
    case PSDFileMeta::RgbMode:
    case PSDFileMeta::LabMode:
      return 3;
    case PSDFileMeta::CmykMode:
      return 4;
    default:
      return UINT16_MAX;  // they have none
  }
}

bool isWritable(PSDLayerMeta const& record) {
  // The record states numChannels, so the list has to agree with it. Mask channels are refused
  // because writeLayerInfo writes no mask data for them.
  return record.rect.width() >= 0 && record.rect.height() >= 0 &&
         record.channels.size() == record.numChannels &&
         std::ranges::all_of(record.channels, [](ChannelInfo const& channel) {
           return channel.id >= ChannelInfo::Transparency;
         });
}

}  // namespace

// The stream remembers a failed write and takes nothing after it: noteWrite asks once.
template <typename... Numbers>
void PSDFile::write(Numbers... numbers) {
  // The type of each argument decides how many bytes it takes in the file, so changing a type or
  // dropping a cast changes the layout.
  writeBytes(bigEndian(numbers...));
}

void PSDFile::writeBytes(ConstBytes bytes) {
  CodecSupport::writeBytes(stream_, bytes.data(), std::ssize(bytes));
}

void PSDFile::writePascalString(std::string_view text, unsigned short padTo) {
  std::string const stored = pascalString(text, padTo);
  writeBytes({reinterpret_cast<std::uint8_t const*>(stored.data()), stored.size()});
}

std::int64_t PSDFile::position() {
  return stream_.seek64(0, FormatStreamIo::FromCurrent);
}

void PSDFile::writeAt(std::int64_t offset, ConstBytes bytes) {
  // The stream is left at its end, so that writing goes on there after a length or table has been
  // filled in.
  stream_.seek64(offset, FormatStreamIo::FromStart);
  writeBytes(bytes);
  stream_.seek64(0, FormatStreamIo::FromEnd);
}

bool PSDFile::writeLength(std::int64_t offset, std::int64_t start) {
  // The length runs from `start` to the current position, so this must be called while the stream
  // stands at the end of what is measured.
  std::int64_t const length = position() - start;
  if (length > UINT32_MAX) {
    // No writing call accepts this stage, so the file can't be continued after a length that
    // doesn't fit 32 bits.
    stage_ = Stage::TooLong;
    return false;
  }
  writeAt(offset, bigEndian(static_cast<std::uint32_t>(length)));
  return true;
}

bool PSDFile::noteWrite(bool wasDone) {
  // A refusal stays noted even when later steps succeed.
  if (!wasDone) wasRefused_ = true;
  return wasDone && !stream_.failed();
}

bool PSDFile::setFileMeta(PSDFileMeta const& meta) {
  if (stage_ != Stage::FileMeta) return false;
  if (meta.header.signature != fileSignature) {
    lastError_ = HeaderNotSet;
    return false;
  }
  // The count of layers is stored as a signed 16-bit number that may be negated. At least one
  // channel is needed because writeMergedImage divides by their number. These checks come before
  // the first byte is written, so a refused call can be repeated with other values.
  if (meta.header.depth != 8 || meta.header.channels < 1 || meta.numLayers > INT16_MAX)
    return false;
  meta_ = meta;
  writeFileHeader();
  writeColorModeData();
  if (!writeImageResources()) return false;
  writePreLayerMeta();
  return true;
}

void PSDFile::writeFileHeader() {
  PSDFileMeta::Header const& header = meta_.header;
  write(header.signature, header.version);
  writeBytes(header.reserved);
  write(header.channels, header.height, header.width, header.depth, header.colorMode);
}

void PSDFile::writeColorModeData() {
  write(static_cast<std::uint32_t>(meta_.colorModeData.size()));
  writeBytes(meta_.colorModeData);
}

bool PSDFile::writeImageResources() {
  std::int64_t const lengthOffset = position();
  write(noLength);
  for (IMAGERESOURCES const& resource : meta_.imageResources) {
    if (resource.data.empty()) continue;
    write(resource.signature, resource.id);
    writePascalString(resource.name, 2);
    write(static_cast<std::uint32_t>(resource.data.size()));
    writeBytes(resource.data);
    // The padding byte isn't part of the stated length: 5 bytes of data are stored with length 5
    // and take 6.
    if (resource.data.size() % 2 != 0) write(std::uint8_t{0});
  }
  return writeLength(lengthOffset, lengthOffset + lengthBytes);
}

void PSDFile::writePreLayerMeta() {
  sectionLengthOffset_ = position();
  write(noLength);
  stage_ = meta_.numLayers > 0 ? Stage::Layers : Stage::MergedImage;
  // Without layers the length of the section stays at the zero just written.
  if (meta_.numLayers == 0) return;
  // A negative count says that the channel behind the colours is their transparency.
  bool const isTransparent = meta_.header.channels > numColours(meta_.header.colorMode) &&
                             isFourthChannelAlpha();
  auto const count = static_cast<std::int16_t>(meta_.numLayers);
  // The first number is the place for the length of the layer info. Two layers in an RGB file with
  // 4 channels, the fourth being alpha, give the count -2.
  write(noLength, static_cast<std::int16_t>(isTransparent ? -count : count));
}

bool PSDFile::setLayerMeta(PSDLayerMeta* record, unsigned int index) {
  if (stage_ == Stage::Reading || stage_ == Stage::FileMeta || index < layers_.size())
    return false;
  if (layers_.size() >= meta_.numLayers) {
    lastError_ = LayerOutOfRange;
    return false;
  }
  if (stage_ != Stage::Layers || !isWritable(*record)) return false;
  // Set before the copy, so that both the caller's record and the stored one have it.
  record->isWritten = true;
  // The stored copy is the one written, because writeChannel later needs the length offsets noted
  // in it.
  writeLayerInfo(*layers_.emplace_back(std::make_unique<PSDLayerMeta>(*record)));
  return writePostLayerData();
}

void PSDFile::writeLayerInfo(PSDLayerMeta& record) {
  LRect const& rect = record.rect;
  write(rect.top, rect.left, rect.bottom, rect.right, record.numChannels);
  for (ChannelInfo& channel : record.channels) {
    write(channel.id);
    // The length written next is provisional; writeChannel replaces it at this offset.
    channel.lengthOffset = position();
    write(channel.length);
  }
  write(blockSignature, record.blendKey, record.opacity, record.clipping, record.flags,
        record.filler);
  // The extra data: no mask, no blending ranges, the name.
  std::string const name = record.name.value_or("");
  // Two empty lengths and the padded name: "abc" takes 4 bytes with its length byte, which gives 8
  // + 4 = 12.
  write(static_cast<std::uint32_t>(2 * lengthBytes + pascalString(name, 4).size()),
        noLength, noLength);
  writePascalString(name, 4);
}

bool PSDFile::writePostLayerData() {
  if (layers_.size() < meta_.numLayers) return true;
  // Steps over finished layers and also over layers without channels, for which writeChannel would
  // never be called.
  while (nextLayer_ < layers_.size() &&
         nextChannel_ == layers_[nextLayer_]->channels.size()) {
    ++nextLayer_;
    nextChannel_ = 0;
  }
  std::int64_t const infoLengthOffset = sectionLengthOffset_ + lengthBytes;
  // Both lengths are renewed after each channel. This one is taken before the global mask is
  // written, as the mask counts for the section but not for the layer info.
  if (!writeLength(infoLengthOffset, infoLengthOffset + lengthBytes)) return false;
  if (nextLayer_ == layers_.size()) {
    write(noLength);  // of the global mask
    stage_ = Stage::MergedImage;
  }
  return writeLength(sectionLengthOffset_, infoLengthOffset);
}

bool PSDFile::writeChannel(std::size_t layerIndex, std::size_t channelIndex,
                           ConstBytes data) {
  PSDLayerMeta* const record = layer(layerIndex);
  if (!record || channelIndex >= record->channels.size()) {
    lastError_ = record ? ChannelOutOfRange : LayerOutOfRange;
    return false;
  }
  // Channel data carries no index, so its place in the file is all that tells which channel it
  // belongs to. All records must be written first, since they precede the data.
  if (stage_ != Stage::Layers || layers_.size() < meta_.numLayers ||
      layerIndex != nextLayer_ || channelIndex != nextChannel_)
    return false;
  // isWritable has ruled out negative sides, and a product of two 32-bit sides fits 64 bits.
  std::uint64_t const rows = record->rect.height();
  std::uint64_t const bytes = rows * record->rect.width();
  if (data.size() < bytes) return false;

  ChannelInfo& channel = record->channels[channelIndex];
  std::int64_t const start = position();
  ConstBytes const planes[] = {data.first(bytes)};
  writePlanes(planes, rows, channel.compression);
  // The cast may cut off a length that is too large, but writeLength below measures the same
  // distance and then fails. The length includes the method, which writePlanes writes first.
  channel.length = static_cast<std::uint32_t>(position() - start);
  // Must come before writePostLayerData, which compares it with the number of channels.
  ++nextChannel_;
  return writeLength(channel.lengthOffset, start) && writePostLayerData();
}

bool PSDFile::writeMergedImage(std::uint32_t width, std::uint32_t height,
                               CompressionMethod method, ConstBytes data) {
  std::size_t const channels = meta_.header.channels;
  std::uint64_t const bytes = std::uint64_t{width} * height;
  if (stage_ != Stage::MergedImage || width != meta_.header.width ||
      height != meta_.header.height ||
      data.size() / std::min(channels, colourPlanes) < bytes)
    return false;
  // Planes behind the third may be missing and become opaque. For 10 x 10 pixels, 4 channels and
  // 300 bytes, 300 / 3 = 100 is enough, while 300 / 4 = 75 is not, so the fourth plane gets 100
  // bytes of 255.
  std::vector<std::uint8_t> const opaque(data.size() / channels < bytes ? bytes : 0, 255);
  std::vector<ConstBytes> planes(channels, opaque);
  for (std::size_t i = 0; i < channels && data.size() >= bytes;
       ++i, data = data.subspan(bytes))
    planes[i] = data.first(bytes);
  writePlanes(planes, height, method);
  stage_ = Stage::Complete;
  return stream_.reset();
}

void PSDFile::writePlanes(std::span<ConstBytes const> planes, std::size_t rows,
                          CompressionMethod method) {
  // One method covers all planes, so a single plane that can't be packed makes them all raw. Any
  // method other than Raw asks for Rle.
  bool const packs = method != Raw && std::ranges::all_of(planes, [&](ConstBytes plane) {
                       return canPack(plane, rows);
                     });
  write(static_cast<std::uint16_t>(packs ? Rle : Raw));
  if (!packs) {
    for (ConstBytes const plane : planes) writeBytes(plane);
    return;
  }
  // One table for the rows of all planes comes first.
  std::int64_t const tableOffset = position();
  // Reserves two bytes for each row; with 3 planes of 100 rows that is 600 bytes, and the part of
  // the last plane starts at 400.
  writeBytes(std::vector<std::uint8_t>(2 * rows * planes.size()));
  // Without rows there is nothing to pack, and writeCompressedChannel would divide by zero.
  for (std::size_t i = 0; i < planes.size() && rows > 0; ++i)
    writeCompressedChannel(planes[i], rows, tableOffset + 2 * rows * i);
}

void PSDFile::writeCompressedChannel(ConstBytes plane, std::size_t rows,
                                     std::int64_t tableOffset) {
  std::size_t const width = plane.size() / rows;
  RowPacker packer(width);
  std::vector<std::uint8_t> table(2 * rows);
  for (std::size_t row = 0; row < rows; ++row) {
    ConstBytes const coded = packer.pack(plane.subspan(row * width, width));
    // The length fits 16 bits because canPack has approved the plane.
    CodecSupport::storeBig<std::uint16_t>(&table[2 * row], coded.size());
    writeBytes(coded);
  }
  writeAt(tableOffset, table);
}

}  // namespace tenv::libPSD
