/*
 * Keeps the settings of a document and turns them into image resources for writing. The setters
 * change only the plain fields; Synch then encodes resolution and layer state as big-endian
 * resources and adds up the size of all. It has to run after the last change, or the resources and
 * imageResourcesLength are out of date.
 */
#include "formats/PSD/libPSD/PSDFileMeta.h"

#include <algorithm>

#include "formats/PSD/libPSD/FileBytes.h"

namespace tenv::libPSD {

namespace {

constexpr double fixedOne = 65536;

// 72 becomes 72 * 65536 = 4718592. Negative values and NaN give 0, and too large ones stop at
// UINT32_MAX.
std::uint32_t toFixed(float value) {
  return value > 0
             ? static_cast<std::uint32_t>(std::min<double>(value * fixedOne, UINT32_MAX))
             : 0;
}

}  // namespace

// Five bytes without a name take 4 + 2 + 2 + 4 + 5 + 1 = 18: an empty name fills two bytes, and
// odd data gets one more.
std::uint64_t IMAGERESOURCES::writtenBytes() const {
  if (data.empty()) return 0;
  return sizeof signature + sizeof id + pascalString(name, 2).size() + sizeof dataSize +
         data.size() + data.size() % 2;
}

// A new field has to be added here by hand. The copy constructor differs, as it takes the version
// information too.
PSDFileMeta& PSDFileMeta::operator=(PSDFileMeta const& other) {
  resolution = other.resolution;
  imageResourcesLength = other.imageResourcesLength;
  colorModeData = other.colorModeData;
  layerState = other.layerState;
  header = other.header;
  numLayers = other.numLayers;
  imageResources = other.imageResources;
  return *this;
}

float PSDFileMeta::GetXResolution() const {
  return resolution ? static_cast<float>(resolution->horizontal / fixedOne) : 0;
}

float PSDFileMeta::GetYResolution() const {
  return resolution ? static_cast<float>(resolution->vertical / fixedOne) : 0;
}

unsigned short PSDFileMeta::GetResUnit() const {
  return resolution ? resolution->verticalUnit : 0;
}

int PSDFileMeta::SetFileHeaderStruct(unsigned int width, unsigned int height,
                                     unsigned short depth, unsigned short channels) {
  // Header has height before width, unlike the parameters. The reserved bytes are kept.
  header = {fileSignature, fileVersion, header.reserved, channels,
            height,        width,       depth,           RgbMode};
  return 0;
}

bool PSDFileMeta::SetColorModeData(unsigned char* data, unsigned int length) {
  if (!data || length == 0) return false;
  colorModeData = std::vector<std::uint8_t>(data, data + length);
  return true;
}

// Setting one value creates the whole resolution, with the others at 0.
PSDFileMeta::Resolution& PSDFileMeta::ownResolution() {
  if (!resolution) resolution = Resolution();
  return *resolution;
}

void PSDFileMeta::SetXResolution(float value) {
  ownResolution().horizontal = toFixed(value);
}

void PSDFileMeta::SetYResolution(float value) {
  ownResolution().vertical = toFixed(value);
}

void PSDFileMeta::SetResUnit(unsigned short unit) {
  Resolution& own = ownResolution();
  own.horizontalUnit = own.verticalUnit = unit;
  own.widthUnit = own.heightUnit = 1;
}

void PSDFileMeta::SetLayerState(unsigned short state) { layerState = state; }

void PSDFileMeta::setResource(std::uint16_t id, std::vector<std::uint8_t> const& data) {
  IMAGERESOURCES const fresh{
      .id = id, .dataSize = static_cast<std::uint32_t>(data.size()), .data = data};
  auto const hasId = [&](IMAGERESOURCES const& resource) { return resource.id == id; };
  // Each resource with this id is replaced where it stands and loses its name; a new one goes
  // last.
  std::ranges::replace_if(imageResources, hasId, fresh);
  if (std::ranges::none_of(imageResources, hasId)) imageResources.push_back(fresh);
}

void PSDFileMeta::Synch() {
  if (resolution)
    setResource(IMAGERESOURCES::Resolution,
                bigEndian(resolution->horizontal, resolution->horizontalUnit,
                          resolution->widthUnit, resolution->vertical,
                          resolution->verticalUnit, resolution->heightUnit));
  if (layerState) setResource(IMAGERESOURCES::LayerState, bigEndian(*layerState));
  // Counted only now, since the steps above can add resources or change their size.
  imageResourcesLength = 0;
  for (IMAGERESOURCES const& resource : imageResources)
    imageResourcesLength += static_cast<std::uint32_t>(resource.writtenBytes());
}

}  // namespace tenv::libPSD
