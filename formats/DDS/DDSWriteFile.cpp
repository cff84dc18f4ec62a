/*
 * Writes a single image level, either from rows or by copying the compressed blocks of a texture
 * that was read. writeImageFileFrame checks the frame and its rows and then chooses: plain data
 * with a DDSEncodedDataProperty goes to passThrough, everything else to writeRows. There a table
 * turns the data model into a file format, and rows are adjusted in their own buffer before they
 * reach the stream. Once a frame has been written, isWritten_ makes further ones fail.
 */
#include "formats/DDS/DDSWriteFile.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "core/model/DataModel.h"
#include "formats/DDS/DDSWriter.h"

using CodecSupport::fail;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;

namespace {

using Model = Orvi::DataModelAttributes;
using Row = std::span<std::uint8_t>;

/// Sets the last of four samples.
template <typename Sample, Sample opaque>
void setAlpha(Row row) {
  // Copied with memcpy, as a row of bytes need not be aligned for the samples. With 16-bit
  // samples, alpha is at byte 6 and then every 8 bytes.
  Sample const alpha = opaque;
  for (std::size_t i = 3 * sizeof alpha; i < row.size(); i += 4 * sizeof alpha)
    std::memcpy(&row[i], &alpha, sizeof alpha);
}

/// Samples up to `white` as such up to the greatest, which is white in the file.
void widen(Row row, int white) {
  for (std::size_t i = 0; i < row.size(); i += 2) {
    std::uint16_t gray;
    std::memcpy(&gray, &row[i], sizeof gray);
    // Adding half of white rounds to the nearest value, and the product fits 32 unsigned bits even
    // for 65535. With a white of 1023, 512 becomes 32800 and 1023 becomes 65535; greater samples
    // are clamped first.
    gray = std::uint16_t((std::min<unsigned>(gray, white) * 65535u + white / 2) / white);
    std::memcpy(&row[i], &gray, sizeof gray);
  }
}

// The bit patterns of 1.0 in half and single precision, because setAlpha takes its value as an
// integer.
constexpr std::uint16_t halfOne = 0x3C00;
constexpr std::uint32_t floatOne = 0x3F800000;

struct Written {
  Model::DataModelType model;
  DDS::ImgFormat format;
  // Counts for the row buffer and the file alike, since pixels are written without repacking.
  int pixelBytes;
  /// With so many bits used, what stands in the place of alpha means nothing.
  int colourBits = 0;
  void (*makeOpaque)(Row) = nullptr;
};

// The codec's isEncodableImage asks this table through takes, so an entry added here also makes
// its model acceptable there. The first match wins, so a model should appear once.
constexpr Written writtenFormats[] = {
    {Model::TypeData, DDS::L8, 1},
    {Model::TypeRgb, DDS::A8B8G8R8, 4, 24, setAlpha<std::uint8_t, 0xFF>},
    {Model::TypeRgbGray, DDS::L8, 1},
    {Model::TypeRgb5b, DDS::A1R5G5B5, 2},
    {Model::TypeRgb16i, DDS::A16B16G16R16, 8, 48, setAlpha<std::uint16_t, 0xFFFF>},
    {Model::TypeRgb16f, DDS::A16B16G16R16F, 8, 48, setAlpha<std::uint16_t, halfOne>},
    {Model::TypeRgb32f, DDS::A32B32G32R32F, 16, 96, setAlpha<std::uint32_t, floatOne>},
    {Model::TypeRgbGray16i, DDS::L16, 2},
    {Model::TypeRgbGray16f, DDS::R16F, 2},
    {Model::TypeRgbGray32f, DDS::R32F, 4},
};

Written const* writtenAs(Model::DataModelType model) {
  auto const found = std::ranges::find(writtenFormats, model, &Written::model);
  return found != std::end(writtenFormats) ? found : nullptr;
}

[[noreturn]] void failDimensions() {
  fail("Invalid RowIterator dimensions",
       FormatCodecException::InvalidRowIteratorDimensions);
}

[[noreturn]] void failModel() {
  fail("Unsupported data model", FormatCodecException::UnsupportedPalette);
}

}  // namespace

bool DDSWriteFileFrame::setBitsPerPixel(int bits) {
  // Taken as it comes; writeRows later refuses plain data for which this is neither 0 nor 8.
  bitsPerPixel_ = bits;
  return true;
}

bool DDSWriteFileFrame::setDataType(Model::DataType type) {
  format_.dataType = type;
  return true;
}

int DDSWriteFileFrame::white() const {
  // Signed samples are heights, whose bits used may come from the highest.
  bool const isNarrow = format_.bitsUsed > 0 && format_.bitsUsed < 16 &&
                        !Orvi::DataModel::isSigned(format_.dataType);
  // Ten bits used give 1023; 0xFFFF tells writeRows to leave the samples alone.
  return isNarrow ? (1 << format_.bitsUsed) - 1 : 0xFFFF;
}

Orvi::FormatCodecPropertySetIterator* DDSWriteFileFrame::newPropertySetIterator() {
  return new DDSFormatCodecPropertySetIterator(properties_);
}

FormatCodecPropertyInterface* DDSWriteFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier) {
  return nullptr;
}

FormatCodecPropertyInterface* DDSWriteFileFrame::getProperty(Orvi::StringBuffer const&) {
  return nullptr;
}

bool DDSWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  properties_.appendProperty(property);
  return true;
}

bool DDSWriteFile::takes(Model::DataModelType model) {
  return writtenAs(model) != nullptr;
}

Orvi::WriteImageFileFrameInterface* DDSWriteFile::newWriteImageFileFrameInterface() {
  return new DDSWriteFileFrame;
}

int DDSWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                      Orvi::RowIteratorInterface* rows) {
  auto& ddsFrame = CodecSupport::requireFrame<DDSWriteFileFrame>(frame, rows);
  if (!ddsFrame.requiredPropertiesSet())
    fail("Required Properties Not Set", FormatCodecException::RequiredPropertiesNotSet);
  if (rows->numColumns() < 1 || rows->numRows() < 1) failDimensions();
  if (isWritten_)
    fail("DDS does not support multiple frames", FormatCodecException::MultipleFrames);
  // A frame with a colour model is written from its rows even if it carries this property, since
  // its pixels may differ from the blocks.
  auto const* const blocks = ddsFrame.getDataModel() == Model::TypeData
                                 ? ddsFrame.first<DDSEncodedDataProperty>()
                                 : nullptr;
  // A write that returns false or throws leaves this false, so another frame may still be tried.
  isWritten_ = blocks ? passThrough(*blocks) : writeRows(ddsFrame, *rows);
  return isWritten_;
}

bool DDSWriteFile::writeRows(DDSWriteFileFrame& frame,
                             Orvi::RowIteratorInterface& rows) const {
  Written const* const pixels = writtenAs(frame.getDataModel());
  int const width = rows.numColumns();
  if (!pixels) failModel();
  // Plain data has to be one byte per pixel. Where the frame doesn't state its bits, the row
  // length decides: 100 columns need rows of 100 bytes.
  if (pixels->model == Model::TypeData &&
      (frame.bitsPerPixel() != 0 ? frame.bitsPerPixel() != 8 : rows.rowBytes() != width))
    failModel();
  CodecSupport::requireSize(rows, rows.numRows(), width, 8 * pixels->pixelBytes);

  auto const* const typeProperty = frame.first<DDSImageTypeProperty>();
  DDS::MapType type = typeProperty ? typeProperty->GetImageType() : DDS::Texture2D;
  // A part of a cube map, or a smaller copy, need not be one.
  bool const isCube = rows.numRows() == std::int64_t{DDS::numFaces} * width;
  // With six faces, a width of 256 needs 1536 rows; any other number is written as one flat image.
  if (type == DDS::CubeMap && !isCube) type = DDS::Texture2D;
  int const faces = type == DDS::CubeMap ? DDS::numFaces : 1;

  int const rowBytes = width * pixels->pixelBytes;
  // TypeRgb with 24 bits used gets an alpha of 255, while with 32 the samples keep theirs.
  bool const lacksAlpha = pixels->makeOpaque && frame.bitsUsed() == pixels->colourBits;
  int const white = pixels->model == Model::TypeRgbGray16i ? frame.white() : 0xFFFF;
  DDS::DDSWriter writer;
  // The height is that of one face, whereas the byte count covers all of them.
  writer.Construct(type, pixels->format, width, rows.numRows() / faces, 1, 1,
                   std::int64_t{rowBytes} * rows.numRows(), rowBytes);
  return writer.Write(file_, [&](FormatStreamIo& stream) {
    return CodecSupport::forEachRow(rows, [&](Row row, int) {
      // Limited to rowBytes, so that bytes beyond the pixels in a longer buffer are left
      // untouched.
      if (lacksAlpha) pixels->makeOpaque(row.first(rowBytes));
      if (white != 0xFFFF) widen(row.first(rowBytes), white);
      return stream.write(rowBytes, row.data());
    });
  });
}

bool DDSWriteFile::passThrough(DDSEncodedDataProperty const& blocks) const {
  std::unique_ptr<unsigned char[]> const data(blocks.GetEncodedData(0));
  if (!data) CodecSupport::failCorrupt("NULL data");
  // There is a filter, because GetEncodedData returns null without one.
  DDS::DDSFilter const& source = *blocks.filter();
  DDS::ImgFormat const format = blocks.GetCompressionMethod();
  int const surfaces = source.NumSurfaces(0);
  // The codes of these two would say that the colours are multiplied by alpha.
  bool const keepsDX10 =
      source.HasDX10Header() && (format == DDS::BC2 || format == DDS::BC3);
  DDS::DDSWriter writer;
  // The slices of a volume are passed as its depth, while the faces of a cube map follow from the
  // type. GetImageSize counts one surface: a BC1 cube map of 256 x 256 has 32768 bytes per face
  // and 196608 in all.
  writer.Construct(source.ImageType(), format, blocks.Width(), blocks.Height(),
                   source.ImageType() == DDS::VolumeTexture ? surfaces : 1, 1,
                   blocks.GetImageSize(0) * surfaces, 0, keepsDX10);
  return writer.Write(file_, data.get());
}
