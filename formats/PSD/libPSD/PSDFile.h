#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/PSD/libPSD/PSDFileMeta.h"
#include "formats/PSD/libPSD/PSDLayerMeta.h"

namespace tenv::libPSD {

/// An open document. The functions of libPSD.h tell what its operations do.
class PSDFile {
 public:
  enum Error : std::uint32_t {
    NoError = 0,
    NoMemory = 2,
    NotOpened = 3,
    WrongSignature = 5,
    NoDocument = 8,
    LayerOutOfRange = 9,
    HeaderNotSet = 10,
    NoLayerRecord = 12,
    ChannelOutOfRange = 13,
  };
  using Bytes = std::span<std::uint8_t>;
  using ConstBytes = std::span<std::uint8_t const>;

  /// Throws when the file can't be opened or created.
  PSDFile(Orvi::FileSpecifier const& file, bool forWrite);
  ~PSDFile();

  Error lastError() const { return lastError_; }
  PSDFileMeta const& meta() const { return meta_; }
  /// Null for an index without a record.
  PSDLayerMeta* layer(std::size_t index) const;
  std::vector<std::uint8_t> const& globalMaskInfo() const { return globalMaskInfo_; }
  std::vector<TaggedBlock> const& globalBlocks() const { return globalBlocks_; }

  // --- PSDFile.cpp

  /// False when the header is refused. Other damage ends its own section only.
  bool readDocument();
  /// Of the merged image, where its colours leave a channel over. If not, that is a
  /// selection that was saved.
  bool isFourthChannelAlpha() const;

  // --- PSDFilePixels.cpp

  bool readChannel(std::size_t layer, std::size_t channel, Bytes plane);
  /// As the file states it; none when it can't be read.
  std::optional<CompressionMethod> channelCompression(std::size_t layer,
                                                      std::size_t channel);
  bool readMergedPlanes(Bytes planes);
  bool readMergedPixels(Bytes pixels);
  /// False when its data is too short to be the merged image, however well it is packed.
  bool mayHoldMergedImage();

  /// Both answer false, and clear the rest, unless all of `out` is filled. With the last
  /// argument 16-bit samples come in the host's order.
  static bool uncompressZipChannelData(unsigned char* in, unsigned int inLength,
                                       unsigned char* out, unsigned int outLength,
                                       bool swap16);
  static bool uncompressPredictedZipChannelData(unsigned char* in, unsigned int inLength,
                                                unsigned char* out,
                                                unsigned int outLength,
                                                unsigned int width, unsigned int rows,
                                                bool sixteenBit);

  // --- PSDFileWriting.cpp

  bool setFileMeta(PSDFileMeta const& meta);
  bool setLayerMeta(PSDLayerMeta* record, unsigned int index);
  bool writeChannel(std::size_t layer, std::size_t channel, ConstBytes plane);
  bool writeMergedImage(std::uint32_t width, std::uint32_t height,
                        CompressionMethod method, ConstBytes planes);
  /// Takes the answer of one of those; answers whether its bytes were accepted too.
  bool noteWrite(bool wasDone);

 private:
  /// What a document being written expects next.
  enum class Stage { Reading, FileMeta, Layers, MergedImage, Complete, TooLong };

  /// Empty without the resource.
  std::string_view resourceData(std::uint16_t id) const;
  bool readPsdHeader(SectionReader& file);
  bool readColorModeData(SectionReader& file);
  bool readImageResource(SectionReader& resources);
  bool readResourceData(IMAGERESOURCES& resource, SectionReader& data);
  void readLayerMaskInformation(SectionReader& file);
  bool readLayerCount(SectionReader& section);
  void readLayerInfo(SectionReader& layerInfo);
  bool readGlobalMaskInfo(SectionReader& section);
  bool readAdditionalGlobalInfo(SectionReader& section);
  /// What follows a stretch of that length among the layers of a 16-bit document.
  int paddingAfter(std::uint32_t length) const;

  std::optional<SectionReader> channelData(std::size_t layer, std::size_t channel);
  /// Stands at the first coded byte.
  std::optional<SectionReader> mergedData(CompressionMethod& method);

  template <typename... Numbers>
  void write(Numbers... numbers);
  void writeBytes(ConstBytes bytes);
  void writePascalString(std::string_view text, unsigned short padTo);
  std::int64_t position();
  /// Goes back to write them, and returns.
  void writeAt(std::int64_t offset, ConstBytes bytes);
  /// Sets the length at `offset` to the bytes written since `start`.
  bool writeLength(std::int64_t offset, std::int64_t start);
  void writeFileHeader();
  void writeColorModeData();
  bool writeImageResources();
  void writePreLayerMeta();
  void writeLayerInfo(PSDLayerMeta& record);
  /// Brings the lengths of the section up to date, and ends it after the last channel.
  bool writePostLayerData();
  /// The method, then planes of `rows` rows each.
  void writePlanes(std::span<ConstBytes const> planes, std::size_t rows,
                   CompressionMethod method);
  void writeCompressedChannel(ConstBytes plane, std::size_t rows,
                              std::int64_t tableOffset);

  Error lastError_ = NoError;
  FormatStreamIo stream_;
  PSDFileMeta meta_;
  std::vector<std::unique_ptr<PSDLayerMeta>> layers_;
  bool hasTransparency_ = false;  // the merged image, as its first extra channel
  std::vector<std::uint8_t> globalMaskInfo_;
  std::vector<TaggedBlock> globalBlocks_;
  // Positions in a file being read; 0 where unknown.
  std::int64_t channelDataOffset_ = 0;
  std::int64_t channelDataEnd_ = 0;
  std::int64_t mergedDataOffset_ = 0;

  Stage stage_;
  std::string writtenPath_;
  bool wasRefused_ = false;
  std::int64_t sectionLengthOffset_ = 0;  // that of the layer information follows it
  std::size_t nextLayer_ = 0;
  std::size_t nextChannel_ = 0;
};

}  // namespace tenv::libPSD
