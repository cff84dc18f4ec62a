/*
 * Presents a JPEG file or a client's stream as a single frame. The frame's constructor parses the
 * header with `createCInfo` and fills the format and the properties from it. The first row
 * iterator takes over that same decompressor together with its reader; each later one gets a new
 * pair that starts again at the beginning of the stream.
 */
#include "formats/JFIF/JfifReadFile.h"

#include <utility>

#include "formats/JFIF/JfifDensityUnit.h"
#include "formats/JFIF/JfifFormatCodec.h"
#include "formats/JFIF/JfifRowIterator.h"
#include "formats/JFIF/JfifStreams.h"

using CodecSupport::JpegDecompressor;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

namespace {

// A marker's length field has 16 bits and counts its own two bytes, so a comment has at most 65533
// bytes and none is cut short.
constexpr unsigned int savedCommentBytes = 65536;
constexpr int longestComment = 65500;

CodecSupport::FrameFormat formatOf(jpeg_decompress_struct const& header) {
  CodecSupport::FrameFormat format{.rows = static_cast<int>(header.image_height),
                                   .columns = static_cast<int>(header.image_width),
                                   .bitsPerPixel = DataModelAttributes::Bits1};
  // An unknown colour space passes both branches and keeps the default model.
  if (header.out_color_space == JCS_GRAYSCALE) {
    format.model = DataModelAttributes::TypeRgbGray;
    format.bitsPerPixel = DataModelAttributes::Bits8;
    format.bitsUsed = 8;
  } else if (header.out_color_space != JCS_UNKNOWN) {
    // CMYK comes here too, because the row iterator turns it into RGB. Only 24 bits count as used,
    // as the fourth byte is a constant 255.
    format.model = DataModelAttributes::TypeRgb;
    format.bitsPerPixel = DataModelAttributes::Bits32;
    format.bitsUsed = 24;
  }
  return format;
}

}  // namespace

JfifReadFile::JfifReadFile(JfifFormatCodec const& codec, Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {}

JfifReadFile::JfifReadFile(JfifFormatCodec const& codec,
                           Orvi::DataStreamInterface& stream)
    : ReadFileBase(codec), clientStream_(&stream) {}

Orvi::ReadImageFileFrameInterface* JfifReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  if (!clientStream_) return withSideFiles(std::make_unique<JfifReadFileFrame>(file_));
  // The first frame reads from where the stream stands, without a reset, so a stream that can't go
  // back still serves once. The flag is set before the frame is built, so a failed attempt also
  // makes the next call reset.
  if (std::exchange(isStreamRead_, true) && !clientStream_->reset())
    CodecSupport::failCorrupt();
  return new JfifReadFileFrame(*clientStream_);
}

// Members are initialised in the order of their declaration: the stream, then `reader_` on top of
// it, then the decompressor that reads through `reader_`. Changing that order in the class would
// use members before they exist.
JfifReadFileFrame::JfifReadFileFrame(Orvi::FileSpecifier const& file)
    : ownStream_(std::make_unique<FormatStreamIo>(file)),
      stream_(*ownStream_),
      firstDecompressor_(createCInfo(*reader_)) {
  initializeJpeg(*firstDecompressor_->get());
}

JfifReadFileFrame::JfifReadFileFrame(Orvi::DataStreamInterface& stream)
    : stream_(stream), firstDecompressor_(createCInfo(*reader_)) {
  initializeJpeg(*firstDecompressor_->get());
}

std::unique_ptr<JpegDecompressor> JfifReadFileFrame::createCInfo(
    Orvi::DataStreamInterface& stream) {
  auto jpeg = std::make_unique<JpegDecompressor>(jfif_read_error_exit);
  jpeg->run([&stream, info = jpeg->get()] {
    jpeg_streamio_src(info, &stream);
    // This must come before the header is read, since the comments are met during that call.
    jpeg_save_markers(info, JPEG_COM, savedCommentBytes);
    jpeg_read_header(info, TRUE);
    // Those between the scans are never asked for.
    jpeg_save_markers(info, JPEG_COM, 0);
  });
  return jpeg;
}

void JfifReadFileFrame::initializeJpeg(jpeg_decompress_struct const& header) {
  format_ = formatOf(header);
  takeDensity(header);
  JfifComment comment(Orvi::AsciiStringBuffer(), longestComment);
  // Comment markers are the only kind that `createCInfo` asks libjpeg to save, so the list needs
  // no check of the marker type. Each one becomes a property, in the order of the file.
  for (auto const* marker = header.marker_list; marker; marker = marker->next) {
    comment.setValue(
        {static_cast<int>(marker->data_length), marker->data, Orvi::StringBuffer::Ascii});
    properties_.appendProperty(&comment);
  }
}

void JfifReadFileFrame::takeDensity(jpeg_decompress_struct const& header) {
  JfifDensityUnit unit = jfifDensityUnit(&JfifDensityUnit::stored, header.density_unit);
  UINT16 const x = header.X_density, y = header.Y_density;
  // A ratio of 1 to 1 without a unit says only that pixels are square, and libjpeg also reports it
  // for files that state no density. It yields no property.
  bool const isSquareOnly = header.density_unit == 0 && x == 1 && y == 1;
  if (x == 0 || y == 0 || isSquareOnly) {
    unit.resolution = Orvi::FormatCodecCorrelation::NoUnits;
  } else {
    JfifDensity density;
    density.setUnits(unit.density);
    density.setValues(x, y);
    properties_.appendProperty(&density);
    // The resolution is the size of a pixel, the inverse of the density: 300 per inch gives 1/300
    // inch. The test for zero above keeps this division valid.
    format_.resolution = {1.0 / x, 1.0 / y};
  }
  format_.resolutionUnits = unit.resolution;
}

std::unique_ptr<JpegDecompressor> JfifReadFileFrame::takeDecompressor() {
  // Moving from the pointer leaves it null, so only the first call takes this way.
  if (firstDecompressor_) return std::move(firstDecompressor_);
  // The former reader went to an earlier iterator, so a new one is made and rewound before the
  // header is parsed again.
  reader_ = std::make_unique<CodecSupport::StreamReader>(stream_);
  if (!reader_->reset()) CodecSupport::failCorrupt();
  auto jpeg = createCInfo(*reader_);
  // The client has made room for the rows that it was told of.
  CodecSupport::FrameFormat const now = formatOf(*jpeg->get());
  if (now.rows != format_.rows || now.columns != format_.columns ||
      now.model != format_.model)
    CodecSupport::failCorrupt();
  return jpeg;
}

Orvi::RowIteratorInterface* JfifReadFileFrame::getRowIterator() {
  // This is the model left by `formatOf` for a colour space it doesn't know.
  if (format_.model == DataModelAttributes::TypeData)
    CodecSupport::fail("Invalid bits used per pixel",
                       Orvi::FormatCodecException::UnsupportedPixelFormat);
  // This has to be a statement of its own: it may replace `reader_`, and the order in which
  // arguments are evaluated isn't fixed. Within the call below, the old reader could be moved out
  // first.
  auto jpeg = takeDecompressor();
  return new JfifRowIterator(std::move(jpeg), std::move(reader_));
}

Orvi::FormatCodecPropertySetIterator* JfifReadFileFrame::newPropertySetIterator() {
  return withSideFiles(std::make_unique<JfifPropertySetIterator>(properties_));
}

FormatCodecPropertyInterface* JfifReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // The caller owns what is returned. Comments aren't found by identifier, only by name or through
  // the property set.
  if (identifier == FormatCodecPropertyInterface::DensityProperty)
    return CodecSupport::firstProperty(properties_, identifier).release();
  if (identifier == FormatCodecPropertyInterface::CorrelationProperty)
    return ReadFrameBase::getProperty(identifier);
  return nullptr;
}

FormatCodecPropertyInterface* JfifReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  return JfifLocal::propertyNamed(properties_, name).release();
}
