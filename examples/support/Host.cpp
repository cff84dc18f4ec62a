#include "examples/support/Host.h"

#include <filesystem>
#include <stdexcept>

#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/ColorModelInterface.h"
#include "core/model/ConvertModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbPaletteModel.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/TIFF/TiffProperties.h"
#include "host/TvHostImageAppServices.h"

namespace host {

namespace {

/// Bits of two other colours than black and white as a palette of them: files of one bit
/// a pixel are read as black and white by many programs.
Rows withColors(Rows rows) {
  auto const* model = dynamic_cast<Orvi::BitonalModel const*>(rows->dataModel());
  if (!model || model->numEntries() == 0) return rows;
  Orvi::RgbColor const colors[] = {model->colorOfBit(0), model->colorOfBit(1)};
  Orvi::RgbColor const black(0, 0, 0), white(255, 255, 255);
  if ((colors[0] == black && colors[1] == white) ||
      (colors[0] == white && colors[1] == black))
    return rows;
  return Orvi::convertRows(rows, Orvi::RgbPaletteModel(2, colors));
}

/// The rows in a pixel format that the codec writes.
Rows writable(Rows rows, Orvi::ImageFormatCodec const& codec) {
  rows = withColors(std::move(rows));
  if (codec.isEncodableImage(*rows->dataModel(), rows->size())) return rows;
  // Plain numbers have no colours.
  if (dynamic_cast<Orvi::ColorModelInterface const*>(rows->dataModel())) {
    auto display = std::make_unique<Orvi::ConvertModel>(rows.release(), true);
    if (codec.isEncodableImage(*display->dataModel(), display->size())) return display;
  }
  throw std::runtime_error("The new format has no such images");
}

/// The properties of the old file for an image of another size: it covers the same place
/// on the map with other pixels, and its density says nothing any more.
void copyScaledProperties(Orvi::FileReadDescriptor const& source, Orvi::Size old,
                          Orvi::FileWriteDescriptor& target, Orvi::Size size) {
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const properties(
      source.newPropertySetIterator());
  for (properties->start(); !properties->endOfList(); properties->step()) {
    auto* const property = properties->openProperty();
    if (dynamic_cast<Orvi::FormatCodecDensity*>(property)) continue;
    if (auto* const place = dynamic_cast<Orvi::FormatCodecCorrelation*>(property)) {
      Orvi::Vector2d pixel;
      place->getResolution(pixel);
      place->setResolution(
          {pixel.x * old.width / size.width, pixel.y * old.height / size.height});
    }
    target.setProperty(property);
  }
}

/// Takes over what the old file tells about itself.
void copyProperties(Orvi::FileReadDescriptor const& source,
                    Orvi::FileWriteDescriptor& target, Orvi::Size size) {
  Orvi::Size old;
  source.getOrientedSize(old);
  if (size == old)
    target.setProperties(&source);
  else
    copyScaledProperties(source, old, target, size);
  // Coding pixels with losses once more would make them worse.
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const property(
      target.getProperty(Orvi::FormatCodecPropertyInterface::CompressionProperty));
  auto* const compression = dynamic_cast<TiffCompression*>(property.get());
  if (compression && compression->getCompressionType(compression->getSelectedIndex()) ==
                         TiffCompressionType::Jpeg) {
    compression->selectCompression(TiffCompressionType::Deflate);
    target.setProperty(compression);
  }
}

}  // namespace

Orvi::ORVISession& session() {
  if (auto* const session = pxorviGetOrviSession()) return *session;
  throw std::runtime_error("No room for temporary files");
}

Orvi::FileSpecifier specifier(std::string const& path) {
  return {Orvi::StringBuffer(static_cast<int>(path.size() + 1),
                             reinterpret_cast<unsigned char const*>(path.c_str()),
                             Orvi::StringBuffer::Utf8),
          Orvi::FileSpecifier::Path};
}

std::string utf8(Orvi::StringBuffer const& text) {
  Orvi::StringBuffer converted;
  Orvi::StringBuffer::convertString(text, converted, Orvi::StringBuffer::Utf8);
  return converted.isZero() ? "" : reinterpret_cast<char const*>(converted.data());
}

Orvi::ImageFormatCodec const& codecFor(std::string const& path) {
  std::string extension = std::filesystem::path(path).extension();
  for (char& letter : extension)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  std::string known;
  for (int i = 0; i < session().numberOfRegisteredCodecs(); ++i) {
    auto const& codec = *session().getCodecAt(i);
    if ((codec.codecCapability() & Orvi::ImageFormatCodec::CanWrite) == 0) continue;
    if (!extension.empty() && codec.isExtensionMatch(extension.c_str())) return codec;
    Orvi::StringBuffer text;
    codec.getExtensionText(0, text);
    known += " ." + utf8(text);
  }
  throw std::runtime_error(path + ": the new name has to end in one of" + known);
}

Orvi::Size sizeFrom(char const* text) {
  Orvi::Size size;
  char rest = 0;
  if (std::sscanf(text, "%dx%d%c", &size.width, &size.height, &rest) != 2 ||
      size.width < 1 || size.height < 1)
    throw std::runtime_error(std::string(text) + ": not a size such as 640x480");
  return size;
}

void write(Rows rows, std::string const& path, Orvi::FileReadDescriptor const* source) {
  auto const& codec = codecFor(path);
  rows = writable(std::move(rows), codec);
  Orvi::FileWriteDescriptor target(&codec);
  if (!target.setFileSpecifier(specifier(path)))
    throw std::runtime_error(path + ": not a name for a new file");
  target.createImageFrame(*rows->dataModel(), rows->size());
  if (source) copyProperties(*source, target, rows->size());
  if (target.writeImageFrame(rows.release()) <= 0)
    throw std::runtime_error(path + ": can't be written");
}

}  // namespace host
