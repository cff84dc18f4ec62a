/*
 * Compresses rows of 8-bit gray or 32-bit RGB pixels into one JPEG image, in a named file or the
 * caller's stream. A frame collects model, size and properties; writeImageFileFrame takes an
 * output, checks the rows against the frame and leads libjpeg through a fixed order: parameters,
 * destination, start, comments, rows, finish. The output is completed and the writer marked as
 * written after the finish, so a stopped or failed try leaves the writer open for another, while a
 * second image is refused.
 */
#include "formats/JFIF/JfifWriteFile.h"

#include <span>
#include <string>

#include "formats/JFIF/JfifDensityUnit.h"
#include "formats/JFIF/JfifFormatCodec.h"
#include "formats/JFIF/JfifStreams.h"

using CodecSupport::EncoderOutput;
using CodecSupport::JpegCompressor;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;
using Orvi::StringBuffer;

namespace {

// The 16-bit length of a JPEG marker counts its own two bytes, so 65535 - 2 = 65533 bytes of
// comment fit at most. This stays below that.
constexpr int longestOfferedComment = 65530;

[[noreturn]] void failBits() {
  CodecSupport::fail("Invalid bits used per pixel",
                     FormatCodecException::UnsupportedPixelFormat);
}

[[noreturn]] void failPalette() {
  CodecSupport::fail("Invalid parameter", FormatCodecException::InvalidParameter);
}

// The properties passed below are temporaries that end with their statement, so this relies on the
// list keeping copies.
void appendDefaults(JfifPropertySetIterator& list) {
  auto const append = [&](FormatCodecPropertyInterface const& property) {
    list.appendProperty(&property);
  };
  append(JfifDensity());
  append(JfifCompression());
  append(JfifComment(Orvi::AsciiStringBuffer(), longestOfferedComment));
  append(JfifProgressiveOutput());
}

/// Makes wide text UTF-8, which other programs can show. False when it isn't valid.
bool narrow(JfifComment& comment) {
  StringBuffer text;
  comment.getValue(text);
  if (text.type() != StringBuffer::Utf16 && text.type() != StringBuffer::Wide)
    return true;
  std::string const utf8 = text.toUtf8();
  comment.setValue(StringBuffer::fromUtf8(utf8));
  // An empty result counts as a failure just when there was text to convert; an empty wide comment
  // is still accepted.
  return !utf8.empty() || text.isZero();
}

void setDensity(jpeg_compress_struct& info, JfifDensity const& density) {
  double x = 0, y = 0;
  auto units = JfifDensity::AspectRatio;
  density.getValues(x, y);
  density.getUnits(units);
  // The fields hold whole numbers, so 0.5 would be cut to 0. Such a density is ignored, and what
  // jpeg_set_defaults or an earlier property put there stays.
  if (x < 1 || y < 1) return;
  info.density_unit = jfifDensityUnit(&JfifDensityUnit::density, units).stored;
  info.X_density = static_cast<UINT16>(x);
  info.Y_density = static_cast<UINT16>(y);
}

// The callback itself doesn't stop the loop, so false comes from the source of the rows.
bool writeRows(JpegCompressor& jpeg, Orvi::RowIteratorInterface& rows) {
  return CodecSupport::forEachRow(rows, [&](std::span<std::uint8_t> row, int) {
    JSAMPROW line = row.data();
    jpeg.run([&] { jpeg_write_scanlines(jpeg.get(), &line, 1); });
    return true;
  });
}

}  // namespace

JfifWriteFileFrame::JfifWriteFileFrame(CodecSupport::SideFiles sideFiles)
    : WriteFrameBase(std::move(sideFiles)) {}

bool JfifWriteFileFrame::isGray() const {
  return format_.model == DataModelAttributes::TypeRgbGray;
}

bool JfifWriteFileFrame::isRgb() const {
  return format_.model == DataModelAttributes::TypeRgb;
}

// The reset comes first, so the properties are gone even when the type is then refused.
bool JfifWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  resetProperties();
  return (type == DataModelAttributes::TypeRgb ||
          type == DataModelAttributes::TypeRgbGray) &&
         WriteFrameBase::setDataModel(type);
}

bool JfifWriteFileFrame::setBitsPerPixel(int bits) {
  // Colour rows need a fourth byte per pixel, so 24 is refused as the size of a pixel, though
  // setBitsUsedPerPixel takes it as the number of bits used.
  if (bits == 24) failBits();
  return JfifWriteFileFrame::setBitsUsedPerPixel(bits);
}

bool JfifWriteFileFrame::setBitsUsedPerPixel(int bits) {
  // Gray takes 8, RGB takes 24 or 32. While the model is neither, all three pass.
  bool const fits = bits == 8 ? !isRgb() : (bits == 24 || bits == 32) && !isGray();
  if (!fits) failBits();
  return true;
}

bool JfifWriteFileFrame::setNumPaletteEntries(int) { failPalette(); }

bool JfifWriteFileFrame::setPaletteEntries(unsigned char*) { failPalette(); }

// The caller takes over the list.
Orvi::FormatCodecPropertySetIterator* JfifWriteFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<JfifPropertySetIterator>();
  appendDefaults(*list);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* JfifWriteFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // The identifier alone can't tell named properties apart; the overload that takes a name finds
  // them.
  if (identifier == FormatCodecPropertyInterface::NamedProperty) return nullptr;
  return WriteFrameBase::getProperty(identifier);
}

// Searches a fresh list of defaults, not properties_, so a value set on this frame isn't what
// comes back. The caller takes over the result.
FormatCodecPropertyInterface* JfifWriteFileFrame::getProperty(StringBuffer const& name) {
  JfifPropertySetIterator defaults;
  appendDefaults(defaults);
  return JfifLocal::propertyNamed(defaults, name).release();
}

bool JfifWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  if (auto const* const given = dynamic_cast<JfifComment const*>(property)) {
    // The text is converted in a copy, as the caller's property is const. When that fails, nothing
    // is added.
    JfifComment comment(*given);
    if (!narrow(comment)) return false;
    properties_->appendProperty(&comment);
    return true;
  }
  // What none of the casts recognizes, null included, is left to the base class.
  if (!dynamic_cast<JfifProperty const*>(property) &&
      !dynamic_cast<JfifDensity const*>(property) &&
      !dynamic_cast<JfifCompression const*>(property))
    return WriteFrameBase::setProperty(property);
  properties_->appendProperty(property);
  return true;
}

// As setDataModel calls this too, a host has to choose the model before it sets properties.
void JfifWriteFileFrame::resetProperties() {
  properties_ = std::make_unique<JfifPropertySetIterator>();
  correlations_ = std::make_unique<CodecSupport::PropertyList>();
}

bool JfifWriteFileFrame::requiredPropertiesSet() const {
  return (isGray() || isRgb()) && format_.columns > 0 && format_.rows > 0;
}

void JfifWriteFileFrame::requireFitting(Orvi::RowIteratorInterface& rows) const {
  // A frame without a model is measured here as if it had 8 bits, and is refused by the check
  // after this one at the latest.
  CodecSupport::requireSize(rows, format_.rows, format_.columns, isRgb() ? 32 : 8);
  if (!requiredPropertiesSet())
    CodecSupport::fail("Required Properties Not Set",
                       FormatCodecException::RequiredPropertiesNotSet);
}

void JfifWriteFileFrame::inscribeParameters(JpegCompressor& jpeg) {
  jpeg->image_width = static_cast<JDIMENSION>(format_.columns);
  jpeg->image_height = static_cast<JDIMENSION>(format_.rows);
  jpeg->input_components = isGray() ? 1 : 4;
  jpeg->in_color_space = isGray() ? JCS_GRAYSCALE : JCS_EXT_RGBX;
  // The defaults depend on in_color_space, so that is set before. They also overwrite the DCT
  // method, density and quality, so those have to follow.
  jpeg.run([&] { jpeg_set_defaults(jpeg.get()); });
  jpeg->dct_method = JDCT_FLOAT;

  bool isProgressive = false;
  // Properties apply in the order they were set, so a later one overwrites an earlier one. TRUE
  // for the quality limits quantization values to 255, as baseline JPEG needs.
  for (properties_->start(); !properties_->endOfList(); properties_->step()) {
    FormatCodecPropertyInterface const* const property = properties_->openProperty();
    if (auto const* const option = dynamic_cast<JfifProgressiveOutput const*>(property))
      option->getValue(isProgressive);
    else if (auto const* const density = dynamic_cast<JfifDensity const*>(property))
      setDensity(*jpeg.get(), *density);
    else if (auto const* const quality = dynamic_cast<JfifCompression const*>(property))
      jpeg.run([&] { jpeg_set_quality(jpeg.get(), quality->getValue(), TRUE); });
  }
  // Waits for the end of the loop because a later property can switch it off again, whereas a scan
  // script would stay once made.
  if (isProgressive) jpeg.run([&] { jpeg_simple_progression(jpeg.get()); });
}

void JfifWriteFileFrame::addComments(JpegCompressor& jpeg) {
  // Each comment with a readable value gets a marker of its own, in the order they were set.
  for (properties_->start(); !properties_->endOfList(); properties_->step()) {
    auto const* const comment = dynamic_cast<JfifComment*>(properties_->openProperty());
    StringBuffer text;
    if (!comment || !comment->getValue(text)) continue;
    jpeg.run([&] {
      jpeg_write_marker(jpeg.get(), JPEG_COM, text.data(),
                        static_cast<unsigned int>(text.numDataBytes()));
    });
  }
}

JfifWriteFile::JfifWriteFile(JfifFormatCodec const& codec,
                             Orvi::DataStreamInterface* stream)
    : WriteFileBase(codec), clientStream_(stream) {}

Orvi::WriteImageFileFrameInterface* JfifWriteFile::newWriteImageFileFrameInterface() {
  return new JfifWriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

bool JfifWriteFile::setFileName(Orvi::FileSpecifier const& file) {
  if (file.type() != Orvi::FileSpecifier::Path) return false;
  if (createdFile_ && file.path() == file_.path()) return true;
  // The new output is made before the old one is dropped and the name recorded, so both stay as
  // they were if this throws.
  createdFile_ = std::make_unique<EncoderOutput>(file);
  return WriteFileBase::setFileName(file);
}

// A file name goes before the caller's stream. The move leaves createdFile_ null, so a second try
// for the same name creates the file anew.
std::unique_ptr<EncoderOutput> JfifWriteFile::takeOutput() {
  if (createdFile_) return std::move(createdFile_);
  // The try before has failed, and taken its file with it.
  if (file_.type() == Orvi::FileSpecifier::Path)
    return std::make_unique<EncoderOutput>(file_);
  return clientStream_ ? std::make_unique<EncoderOutput>(*clientStream_) : nullptr;
}

int JfifWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                       Orvi::RowIteratorInterface* rows) {
  auto* const jfifFrame = dynamic_cast<JfifWriteFileFrame*>(frame);
  if (isWritten_ || !jfifFrame || !rows) return 0;
  // The output now belongs to this try: a return or an exception before complete() destroys it
  // unfinished.
  auto const output = takeOutput();
  if (!output) return 0;
  jfifFrame->requireFitting(*rows);

  // Declared after the output, so that it is destroyed first, while the stream it writes to still
  // exists.
  JpegCompressor jpeg(jfif_write_error_exit);
  jfifFrame->inscribeParameters(jpeg);
  jpeg.run([&] {
    jpeg_streamio_dest(jpeg.get(), &output->stream());
    jpeg_start_compress(jpeg.get(), TRUE);
  });
  jfifFrame->addComments(jpeg);
  if (!writeRows(jpeg, *rows)) return 0;
  return jfifFrame->finish(8, [&] {
    // This writes the remaining data and the end marker, so the output can't be completed earlier.
    // isWritten_ comes last, so an exception from either step leaves it false.
    jpeg.run([&] { jpeg_finish_compress(jpeg.get()); });
    output->complete();
    return isWritten_ = true;
  });
}
