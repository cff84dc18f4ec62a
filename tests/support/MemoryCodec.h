#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/Orientation.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "formats/common/CodecBase.h"

namespace testsupport {

/// A frame as a codec would find it in a file, and how it lets itself be read.
struct StoredFrame {
  using Attributes = Orvi::DataModelAttributes;
  using Property = std::shared_ptr<Orvi::FormatCodecPropertyInterface const>;

  int rows = 0;
  int columns = 0;
  Attributes::DataModelType model = Attributes::TypeRgbGray;
  Attributes::BitsPerPixel bitsPerPixel = Attributes::Bits8;
  int bitsUsed = 8;
  Attributes::DataType dataType = Attributes::DataUnsigned;
  Attributes::BitFields bitFields = Attributes::FieldsNone;
  /// Rows one after the other; what is missing is 0.
  std::vector<std::uint8_t> pixels = {};
  /// From one row to the next; 0: they are not padded.
  int bytesPerRow = 0;
  /// Red, green and blue of each entry.
  std::vector<std::uint8_t> palette = {};
  std::vector<Property> properties = {};
  /// Some formats have no list of them.
  bool listsProperties = true;
  Orvi::Orientation orientation = Orvi::OrientationTopDown;

  /// Row iterators deliver regions, too.
  bool readsRegions = false;
  /// They deliver regions at any size, too; the nearest size on offer is half the full
  /// one.
  bool subSamples = false;
  /// Square tiles of this edge can be read directly; 0: none.
  int tileEdge = 0;
  /// The row, from 0, that can't be read, nor can a tile with it.
  int damagedRow = -1;
  bool beginsReading = true;
};

/// What a codec was told and given when it wrote a frame.
struct WrittenFrame {
  int rows = 0;
  int columns = 0;
  Orvi::DataModelAttributes::DataModelType model = Orvi::DataModelAttributes::TypeData;
  Orvi::DataModelAttributes::DataType dataType =
      Orvi::DataModelAttributes::DataUnspecified;
  int bitsPerPixel = 0;
  int bitsUsed = 0;
  std::vector<std::uint8_t> palette = {};
  /// Identifiers of the properties it took.
  std::vector<int> properties = {};
  std::vector<std::uint8_t> pixels = {};
};

/// A format whose files are in the codec itself: any name with the extension "mem" opens
/// `frames`, and what is written goes to `written`. It also reads and writes streams,
/// without touching them.
class MemoryCodec : public CodecSupport::CodecBase<MemoryCodec>,
                    public Orvi::ImageFormatCodecStreamingInterface {
 public:
  static constexpr CodecSupport::CodecFacts facts{
      .features = CodecSupport::mask(DataStreams),
      .properties = ~std::uint32_t{0},
      .capability = CanRead | CanWrite};

  explicit MemoryCodec(std::vector<StoredFrame> newFrames = {})
      : frames(std::move(newFrames)) {}

  std::vector<StoredFrame> frames;
  std::vector<int> refusedProperties;
  bool movesOnAfterLastRow = false;
  bool filesAreGone = false;

  mutable std::vector<WrittenFrame> written;
  /// Files being read.
  mutable std::atomic<int> openFiles = 0;
  mutable std::atomic<int> openFrames = 0;
  mutable std::atomic<int> rowsRead = 0;
  mutable std::atomic<int> tilesRead = 0;

  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const;

  bool getExtensionText(int, Orvi::StringBuffer& text) const override;
  bool getFormatName(Orvi::StringBuffer& text) const override;
  int isDecodableFile(Orvi::FileSpecifier const& file,
                      Orvi::FindFileInterface*) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const&, Orvi::Size) const override {
    return true;
  }
  bool isExtensionMatch(char const* extension) const override;
  using CodecBase::openImage;
  Orvi::WriteImageFileInterface* writeImage() const override;
  Orvi::ReadImageFileInterface* openImage(
      Orvi::DataStreamInterface* stream) const override;
  Orvi::WriteImageFileInterface* writeImage(
      Orvi::DataStreamInterface* stream) const override;
};

}  // namespace testsupport
