/*
 * Opens and closes a document and reads all of it but the pixels. readDocument goes through
 * header, colour mode data, image resources and layer section in the order of the file. Variable
 * parts are read through a SectionReader of their stated length, so that damage within one doesn't
 * shift what follows. The results gather in meta_, layers_ and the global members, while for pixel
 * data only positions are noted.
 */
#include "formats/PSD/libPSD/PSDFile.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "formats/PSD/libPSD/SectionReader.h"

namespace tenv::libPSD {

namespace {

// Reads straight into `info`, so a failure midway leaves the earlier fields set.
bool readVersionInfo(SectionReader& data, PSDFileMeta::VersionInfo& info) {
  std::uint8_t flag = 0;
  if (!data.read(info.version, flag)) return false;
  info.hasRealMergedData = flag == 1;
  return data.readUnicodeString(info.writerName) &&
         data.readUnicodeString(info.readerName) && data.read(info.fileVersion);
}

}  // namespace

// The path is kept only for writing, where the destructor may have to delete the file.
PSDFile::PSDFile(Orvi::FileSpecifier const& file, bool forWrite)
    : stage_(forWrite ? Stage::FileMeta : Stage::Reading),
      writtenPath_(forWrite ? file.string().toUtf8() : "") {
  stream_.open(file, forWrite);
}

// A file opened for reading is never deleted. One being written is deleted if the stream failed,
// or if wasRefused_ is set before the stage is Complete. The stream is closed before either is
// checked.
PSDFile::~PSDFile() {
  stream_.close();
  // Half a document would block the next try.
  if (stage_ != Stage::Reading &&
      (stream_.failed() || (wasRefused_ && stage_ != Stage::Complete)))
    ::unlink(writtenPath_.c_str());
}

PSDLayerMeta* PSDFile::layer(std::size_t index) const {
  return index < layers_.size() ? layers_[index].get() : nullptr;
}

// The first resource with the id counts. The view points into meta_.imageResources and is valid
// only until that changes.
std::string_view PSDFile::resourceData(std::uint16_t id) const {
  auto const found = std::ranges::find(meta_.imageResources, id, &IMAGERESOURCES::id);
  if (found == meta_.imageResources.end()) return {};
  return {reinterpret_cast<char const*>(found->data.data()), found->data.size()};
}

// The evidence is tried in order: a negative layer count, then a first channel number of 0, and
// only then the first name.
bool PSDFile::isFourthChannelAlpha() const {
  constexpr std::string_view zero("\0\0\0\0", 4);
  if (hasTransparency_ || resourceData(IMAGERESOURCES::ChannelNumbers).starts_with(zero))
    return true;
  std::string_view const names = resourceData(IMAGERESOURCES::ChannelNames);
  // This also keeps names[0] and substr(1) within range.
  if (names.empty()) return true;
  // Each name follows its length.
  std::string_view const first = names.substr(1, static_cast<std::uint8_t>(names[0]));
  return first.empty() || first == "Transparency";
}

bool PSDFile::readDocument() {
  SectionReader file(stream_);
  if (!readPsdHeader(file)) {
    lastError_ = NotOpened;
    return false;
  }
  std::int32_t resourcesLength = 0;
  if (!readColorModeData(file) || !file.read(resourcesLength)) return true;
  // A negative length counts as an empty section.
  SectionReader resources = file.section(std::max(resourcesLength, 0));
  while (readImageResource(resources)) {
  }
  readLayerMaskInformation(file);
  return true;
}

bool PSDFile::readPsdHeader(SectionReader& file) {
  PSDFileMeta::Header& header = meta_.header;
  if (!file.read(header.signature, header.version) || header.signature != fileSignature ||
      header.version != fileVersion) {
    lastError_ = WrongSignature;
    return false;
  }
  // Height comes before width in the file. The fields stay in meta_.header even if the checks
  // after them fail.
  return file.readChars(header.reserved) &&
         file.read(header.channels, header.height, header.width, header.depth,
                   header.colorMode) &&
         header.channels >= 1 && header.channels <= 4 &&
         (header.depth == 1 || header.depth == 8 || header.depth == 16);
}

bool PSDFile::readColorModeData(SectionReader& file) {
  std::uint32_t length = 0;
  return file.read(length) && file.readBytes(meta_.colorModeData, length);
}

// False ends the caller's loop. A resource whose content can't be read is dropped but still
// answers true, so that those after it are reached.
bool PSDFile::readImageResource(SectionReader& resources) {
  IMAGERESOURCES resource;
  if (!resources.read(resource.signature, resource.id) ||
      resource.signature != blockSignature)
    return false;
  auto name = resources.readPascalString(2);
  if (!name || !resources.read(resource.dataSize)) return false;
  resource.name = std::move(*name);
  // Data of odd length is followed by one more byte: a size of 5 takes 6 bytes in the file.
  SectionReader data = resources.section(resource.dataSize, resource.dataSize % 2);
  if (!data.isWhole()) return false;
  // This has to come before readResourceData, which resizes the data to this even size and so
  // appends a zero to 5 bytes.
  resource.dataSize += resource.dataSize % 2;
  if (readResourceData(resource, data))
    meta_.imageResources.push_back(std::move(resource));
  return true;
}

bool PSDFile::readResourceData(IMAGERESOURCES& resource, SectionReader& data) {
  switch (resource.id) {
    case IMAGERESOURCES::Resolution: {
      // Filled apart from meta_, so that a resource cut short sets no resolution.
      PSDFileMeta::Resolution read;
      if (!data.read(read.horizontal, read.horizontalUnit, read.widthUnit, read.vertical,
                     read.verticalUnit, read.heightUnit))
        return false;
      meta_.resolution = read;
      return true;
    }
    case IMAGERESOURCES::LayerState: {
      std::uint16_t state = 0;
      if (!data.read(state)) return false;
      meta_.layerState = state;
      return true;
    }
    case IMAGERESOURCES::VersionInfo:
      return readVersionInfo(data, meta_.versionInfo);
    default:
      if (!data.readBytes(resource.data, data.remaining())) return false;
      resource.data.resize(resource.dataSize);
      return true;
  }
}

int PSDFile::paddingAfter(std::uint32_t length) const {
  return meta_.header.depth == 16 ? 4 - static_cast<int>(length % 4) : 0;
}

// A stored -3 means three layers, and that the first extra channel of the merged image is its
// transparency.
bool PSDFile::readLayerCount(SectionReader& section) {
  std::int16_t stored = 0;
  if (!section.read(stored)) return false;
  meta_.numLayers = std::abs(stored);
  hasTransparency_ = stored < 0;
  return true;
}

void PSDFile::readLayerMaskInformation(SectionReader& file) {
  std::uint32_t length = 0;
  if (!file.read(length)) return;
  SectionReader section = file.section(length);
  // The merged image follows this section directly. If the section is cut short, the offset stays
  // 0 for unknown.
  if (section.isWhole()) mergedDataOffset_ = file.position();

  // A 16-bit document has its layers in a block, which isn't read.
  if (!section.read(length) || length == 0) return;
  SectionReader layerInfo = section.section(length, paddingAfter(length));
  readLayerInfo(layerInfo);
  if (readGlobalMaskInfo(section))
    while (readAdditionalGlobalInfo(section)) {
    }
}

void PSDFile::readLayerInfo(SectionReader& layerInfo) {
  if (!readLayerCount(layerInfo)) return;
  while (layers_.size() < meta_.numLayers) {
    auto record = std::make_unique<PSDLayerMeta>();
    // The count shrinks to the records that were read: if the third of five is damaged, numLayers
    // becomes 2. channelDataOffset_ stays 0.
    if (!record->readEachLayerRecord(layerInfo)) {
      // Where the planes begin isn't known then.
      meta_.numLayers = static_cast<std::uint32_t>(layers_.size());
      return;
    }
    layers_.push_back(std::move(record));
  }
  // The records of all layers come before the first plane, so its position is known only after the
  // last record.
  channelDataOffset_ = layerInfo.position();
  channelDataEnd_ = channelDataOffset_ + layerInfo.remaining();
}

bool PSDFile::readGlobalMaskInfo(SectionReader& section) {
  std::uint32_t length = 0;
  return section.read(length) && section.readBytes(globalMaskInfo_, length);
}

bool PSDFile::readAdditionalGlobalInfo(SectionReader& section) {
  TaggedBlock tagged;
  if (!section.read(tagged.signature, tagged.key, tagged.length) ||
      tagged.signature != blockSignature)
    return false;
  SectionReader block = section.section(tagged.length, paddingAfter(tagged.length));
  // Only the count and its sign are taken, and no records are added. So numLayers can exceed the
  // number of layers_, and layer() may answer null below it.
  if (tagged.key == keyOf("Lr16")) return block.isWhole() && readLayerCount(block);
  if (!block.readBytes(tagged.data, tagged.length)) return false;
  globalBlocks_.push_back(std::move(tagged));
  return true;
}

}  // namespace tenv::libPSD
