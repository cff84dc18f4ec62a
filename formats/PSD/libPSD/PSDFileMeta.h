#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tenv::libPSD {

/// Four letters as the number that they are read as.
constexpr std::uint32_t keyOf(std::string_view letters) {
  return letters[0] << 24 | letters[1] << 16 | letters[2] << 8 | letters[3];
}

constexpr std::uint32_t fileSignature = keyOf("8BPS");
constexpr std::uint16_t fileVersion = 1;
constexpr std::uint32_t blockSignature = keyOf("8BIM");

/// One image resource.
struct IMAGERESOURCES {
  /// All but the names have their values in PSDFileMeta, and no data after reading.
  enum Id : std::uint16_t {
    Resolution = 1005,
    ChannelNames = 1006,  // those that aren't colours
    LayerState = 1024,
    ChannelNumbers = 1053,  // of the same; 0 is the transparency, whatever its name
    VersionInfo = 1057
  };

  std::uint32_t signature = blockSignature;
  std::uint16_t id = 0;
  std::string name = {};
  std::uint32_t dataSize = 0;  // as read, made even
  std::vector<std::uint8_t> data = {};

  /// In a written file; 0 without data, since it is left out then.
  std::uint64_t writtenBytes() const;
};

/// What holds for a whole document. All numbers are in the host's byte order.
class PSDFileMeta {
 public:
  enum ColorMode : std::uint16_t {
    GreyMode = 1,
    RgbMode = 3,
    CmykMode = 4,
    DuotoneMode = 8,
    LabMode = 9
  };

  struct Header {
    std::uint32_t signature = 0;
    std::uint16_t version = 0;
    std::array<std::uint8_t, 6> reserved{};
    std::uint16_t channels = 0;
    std::uint32_t height = 0;
    std::uint32_t width = 0;
    std::uint16_t depth = 0;
    std::uint16_t colorMode = 0;
  };

  struct Resolution {
    std::uint32_t horizontal = 0;  // 16.16 fixed point
    std::uint16_t horizontalUnit = 0;
    std::uint16_t widthUnit = 0;
    std::uint32_t vertical = 0;
    std::uint16_t verticalUnit = 0;
    std::uint16_t heightUnit = 0;
  };

  struct VersionInfo {
    std::uint32_t version = 0;
    bool hasRealMergedData = false;
    std::vector<std::uint8_t> writerName, readerName;  // UTF-16, big-endian
    std::uint32_t fileVersion = 0;
  };

  PSDFileMeta() = default;
  PSDFileMeta(PSDFileMeta const&) = default;
  /// All but the version information, which tells of another file's writer.
  PSDFileMeta& operator=(PSDFileMeta const& other);

  /// Both are 0 without a resolution.
  float GetXResolution() const;
  float GetYResolution() const;
  unsigned short GetResUnit() const;

  /// An RGB document. Answers 0.
  int SetFileHeaderStruct(unsigned int width, unsigned int height, unsigned short depth,
                          unsigned short channels);
  bool SetColorModeData(unsigned char* data, unsigned int length);
  void SetXResolution(float value);
  void SetYResolution(float value);
  void SetResUnit(unsigned short unit);
  void SetLayerState(unsigned short state);
  /// Puts resolution and layer state into their resources, and counts the bytes of all.
  void Synch();

  std::optional<Resolution> resolution;
  std::uint32_t imageResourcesLength = 0;
  std::vector<std::uint8_t> colorModeData;
  std::optional<std::uint16_t> layerState;
  Header header;
  VersionInfo versionInfo;
  std::uint32_t numLayers = 0;
  std::vector<IMAGERESOURCES> imageResources;

 private:
  Resolution& ownResolution();
  void setResource(std::uint16_t id, std::vector<std::uint8_t> const& data);
};

}  // namespace tenv::libPSD
