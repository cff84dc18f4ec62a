#include "core/file/FileWriteDescriptorImp.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "core/codec/WriteDataTypeInterface.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/OnWhite.h"
#include "core/file/RowProviderToRowIterator.h"
#include "core/model/BitonalModel.h"
#include "core/model/ColorTable.h"
#include "core/model/ConvertRows.h"
#include "core/model/JoinBitonal.h"
#include "core/model/JoinColors.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"

namespace Orvi {

namespace {

[[noreturn]] void fail(char const* message) {
  throw new FileDescriptorException(AsciiStringBuffer(message),
                                    FileDescriptorException::NoCodec);
}

/// Black fills up a palette of fewer than `fewest` entries.
void setPalette(WriteImageFileFrameInterface& frame, RgbPaletteModel const& model,
                int fewest = 0) {
  if (model.bitsUsedPerPixel() < 8) frame.setBitsUsedPerPixel(8);
  int const count = model.numEntries();
  if (count < 1) return;
  std::vector<RgbColor> colors(count);
  model.getEntries(0, count, colors.data());
  std::vector<std::uint8_t> bytes;
  for (RgbColor color : colors) {
    if (model.channelOrder() == DataModelAttributes::OrderBgr) color = color.swapped();
    for (int i = 0; i < 3; ++i) bytes.push_back(color.byte(i));
  }
  int const numEntries = std::max(count, fewest);
  bytes.resize(std::size_t{3} * numEntries);
  frame.setNumPaletteEntries(numEntries);
  frame.setPaletteEntries(bytes.data());
}

template <typename Model>
RowProviderInterface* inOrderOf(RowProviderInterface* rows, Model const& wanted) {
  return static_cast<Model const*>(rows->dataModel())
      ->getModelConversionTo(&wanted, rows);
}

/// No writer learns the channel order: the rows are red first.
RowProviderInterface* redFirst(RowProviderInterface* rows) {
  DataModel const& model = *rows->dataModel();
  if (model.channelOrder() != DataModelAttributes::OrderBgr) return rows;
  int const bitsUsed = model.bitsUsedPerPixel();
  switch (model.dataModelType()) {
    case DataModelAttributes::TypeRgb:
      return inOrderOf(rows, RgbModel(bitsUsed));
    case DataModelAttributes::TypeRgb16i:
      return inOrderOf(rows, RgbModel16i(bitsUsed));
    case DataModelAttributes::TypeRgb16f:
      return inOrderOf(rows, RgbModel16f(bitsUsed));
    case DataModelAttributes::TypeRgb32f:
      return inOrderOf(rows, RgbModel32f(bitsUsed));
    default:
      return rows;
  }
}

/// Whether an image of that size has the rows of `source` as columns. Only one of just
/// the stored size has them as they are stored: others were cropped or scaled, and are
/// upright.
bool isTurned(FileReadDescriptor const& source, Size size) {
  Size stored;
  source.getDataSize(stored);
  return source.dataOrientation() >= OrientationTransposed && size != stored;
}

/// Some formats count in whole pixels a metre, which makes 199.9996 of 200 dots an inch.
/// Others would cut that to 199, or have no room for it.
void makeWhole(double& x, double& y, FormatCodecDensity::Units& units) {
  if (units == FormatCodecDensity::AspectRatio) return;
  double const factor = units == FormatCodecDensity::PerInch ? 1 : 2.54;
  auto const isNearlyWhole = [](double dots) {
    return std::abs(dots - std::round(dots)) <= 0.02;
  };
  if (!isNearlyWhole(x * factor) || !isNearlyWhole(y * factor)) return;
  x = std::round(x * factor);
  y = std::round(y * factor);
  units = FormatCodecDensity::PerInch;
}

/// Each format has a density property of its own. Gives the values of another format's to
/// that of `frame`.
bool setDensity(WriteImageFileFrameInterface& frame,
                FormatCodecPropertyInterface const* property) {
  using Density = FormatCodecDensity;
  auto const* const given = dynamic_cast<Density const*>(property);
  if (!given) return false;
  std::unique_ptr<FormatCodecPropertyInterface> const own(
      frame.getProperty(FormatCodecPropertyInterface::DensityProperty));
  auto* const density = dynamic_cast<Density*>(own.get());
  double x = 0, y = 0;
  Density::Units units = Density::AspectRatio;
  given->getValues(x, y);
  given->getUnits(units);
  if (!density || !(x > 0) || !(y > 0)) return false;
  makeWhole(x, y, units);
  if (!density->setUnits(units)) {
    if (units == Density::AspectRatio) return false;
    bool const isPerInch = units == Density::PerInch;
    double const factor = isPerInch ? 1 / 2.54 : 2.54;
    if (!density->setUnits(isPerInch ? Density::PerCentimetre : Density::PerInch))
      return false;
    x *= factor;
    y *= factor;
  }
  return density->setValues(x, y) && frame.setProperty(density);
}

bool isFloat(DataModel const& model) {
  return model.dataType() == DataModelAttributes::DataFloat ||
         model.dataType() == DataModelAttributes::DataHalf;
}

/// Whether an image can be put there.
bool isWhole(FormatCodecCorrelation const& place) {
  return place.isValid() && !dynamic_cast<CornerOnly const*>(&place);
}

/// The place for a copy of `size` that shows all that the source does; null for one of
/// the same size, or with other proportions: that was cropped or turned.
std::unique_ptr<FormatCodecCorrelation> scaledPlace(FormatCodecCorrelation const& place,
                                                    Size source, Size size) {
  double const difference = double(source.width) * size.height -  //
                            double(source.height) * size.width;
  // Sizes are rounded to whole pixels, which is more of the shorter side.
  if (size == source || std::abs(difference) > std::max(source.width, source.height))
    return nullptr;
  // Strips that were shortened weren't scaled, nor tiles that lost the row and the column
  // which they share with their neighbours.
  bool const isCut = size.width == source.width || size.height == source.height ||
                     (std::abs(size.width - source.width) <= 1 &&
                      std::abs(size.height - source.height) <= 1);
  constexpr int least = 8;  // a pixel of less can be a scale
  if (isCut && std::min(source.width, source.height) >= least) return nullptr;
  Vector2d pixel;
  place.getResolution(pixel);
  std::unique_ptr<FormatCodecCorrelation> scaled(
      dynamic_cast<FormatCodecCorrelation*>(place.clone()));
  scaled->setResolution({pixel.x * source.width / size.width,  //
                         pixel.y * source.height / size.height});
  return scaled;
}

/// Whether the alphas that a file lists hold for the values of the new pixels. Palettes
/// come with the rows, and bring theirs.
bool keepsAlphas(FormatCodecTransparency& transparency, DataModel const& source,
                 DataModel const& model) {
  if (transparency.getTransparencyModel() == FormatCodecTransparency::AlphaChannel)
    return hasAlpha(model);
  DataModel::DataModelType const type = model.dataModelType();
  if (type == DataModelAttributes::TypeRgbPalette || source.dataModelType() != type)
    return false;
  // Writers get 1 as the darker bit.
  auto const* const bits = dynamic_cast<BitonalModel const*>(&source);
  std::array<unsigned char, 256> alphas;
  if (bits && bits->darkerBit() == 0 && transparency.getPaletteAlphas(alphas.data())) {
    std::swap(alphas[0], alphas[1]);
    transparency.setPaletteAlphas(alphas.data());
  }
  return true;
}

/// Whether what a file says of its pixels holds for the new ones.
bool holdsFor(FormatCodecPropertyInterface& property, DataModel const& source,
              DataModel const& model) {
  if (auto* const transparency = dynamic_cast<FormatCodecTransparency*>(&property))
    return keepsAlphas(*transparency, source, model);
  DataModel::DataModelType const type = model.dataModelType();
  if (type == source.dataModelType() && model.bitsPerPixel() == source.bitsPerPixel())
    return true;
  // Where heights became a picture, "no data" would cut holes into it.
  if (dynamic_cast<FormatCodecVoidDataProperty*>(&property))
    return model.bitsPerPixel() >= DataModelAttributes::Bits16 &&
           type != DataModelAttributes::TypeRgb && type != DataModelAttributes::TypeRgb5b;
  return !property.isContextSensitive();
}

/// Whether all entries are alike: then nobody filled the palette.
bool isBlank(RgbPaletteModel const& palette) {
  std::vector<RgbColor> colors(palette.numEntries());
  palette.getEntries(0, palette.numEntries(), colors.data());
  return std::ranges::adjacent_find(colors, std::not_equal_to()) == colors.end();
}

void setAlphas(WriteImageFileFrameInterface& frame, RgbPaletteModel const& palette) {
  std::array<unsigned char, 256> alphas;
  alphas.fill(255);
  for (int i = 0; i < palette.numEntries(); ++i) alphas[i] = palette.alpha(i);
  if (std::ranges::count(alphas, 255) == std::ssize(alphas)) return;
  FormatCodecTransparency transparency(FormatCodecTransparency::PaletteAlphas);
  transparency.setPaletteAlphas(alphas.data());
  frame.setProperty(&transparency);
}

/// Whether numbers of one model can be taken for those of the other: heights go into grey
/// frames, and so do indices. A model of plain data needn't tell what it holds.
bool areAlike(DataModel const& one, DataModel const& other) {
  auto const isRgb = [](DataModel const& model) {
    return RgbModel::isRgb(model.dataModelType());
  };
  bool const isUntold = one.dataType() == DataModelAttributes::DataUnspecified ||
                        other.dataType() == DataModelAttributes::DataUnspecified;
  return one.bitsPerPixel() == other.bitsPerPixel() && isRgb(one) == isRgb(other) &&
         (isUntold || isFloat(one) == isFloat(other));
}

/// Rows that the frame can be written with. They bring a palette of their own.
std::unique_ptr<RowProviderInterface> rowsFor(
    DataModel const& model, std::unique_ptr<RowProviderInterface> rows) {
  auto const hasSameKind = [&] {
    DataModel const& given = *rows->dataModel();
    // Packed colours alone are written in the frame's order, others red first.
    bool const isInOrder = model.dataModelType() != DataModelAttributes::TypeRgb5b ||
                           given.channelOrder() == model.channelOrder();
    return given.dataModelType() == model.dataModelType() &&
           given.bitsPerPixel() == model.bitsPerPixel() && isInOrder;
  };
  if (!hasSameKind()) {
    if (auto converted = convertRows(rows, model))
      rows = std::move(converted);
    else if (!areAlike(*rows->dataModel(), model))
      throw new FileDescriptorException(
          AsciiStringBuffer("The image has another kind of pixels than the file to be "
                            "written, and can't be converted"),
          FileDescriptorException::NoDataModel);
  }
  if (model.dataModelType() != DataModelAttributes::TypeRgbPalette && hasSameKind())
    rows.reset(joinColors(rows.release(), model));
  return rows;
}

}  // namespace

FileWriteDescriptorImp::FileWriteDescriptorImp() = default;

FileWriteDescriptorImp::~FileWriteDescriptorImp() { closeFile(); }

void FileWriteDescriptorImp::construct(ImageFormatCodec const* codec) {
  codec_ = codec;
  if (codec && (codec->codecCapability() & ImageFormatCodec::CanWrite) != 0)
    writeFile_.reset(codec->writeImage());
}

ImageFormatCodec const* FileWriteDescriptorImp::formatCodec() const { return codec_; }

void FileWriteDescriptorImp::getFileSpecifier(FileSpecifier& file) const { file = file_; }

bool FileWriteDescriptorImp::setFileSpecifier(FileSpecifier const& file) {
  if (file.string().isZero() || !writeFile_) return false;
  try {
    if (!writeFile_->setFileName(file)) return false;
  } catch (ORVIException* thrown) {
    delete thrown;
    return false;
  }
  file_ = file;
  return true;
}

void FileWriteDescriptorImp::setOutputStream(DataStreamInterface* stream) {
  auto const* const streaming =
      dynamic_cast<ImageFormatCodecStreamingInterface const*>(codec_);
  if (!streaming || !codec_->isFormatFeature(ImageFormatCodec::DataStreams))
    fail("FileWriteDescriptorImp::setOutputStream **Codec not compatible**");
  writeFile_.reset();
  writeFile_.reset(streaming->writeImage(stream));
}

void FileWriteDescriptorImp::createImageFrame(DataModel const& model, Size size) {
  frame_.reset();
  if (!writeFile_) construct(codec_);
  if (!writeFile_ || !codec_->isEncodableImage(model, size)) return;
  std::unique_ptr<WriteImageFileFrameInterface> frame(
      writeFile_->newWriteImageFileFrameInterface());
  if (!frame)
    fail("FileWriteDescriptorImp::createImageFrame **Output file or stream not valid**");
  frame->setDataModel(model.dataModelType());
  frame->setDimensions(size.height, size.width);
  frame->setBitsPerPixel(DataModel::bitsPerPixel(model.bitsPerPixel()));
  frame->setBitsUsedPerPixel(model.bitsUsedPerPixel());
  if (auto* const typed = dynamic_cast<WriteDataTypeInterface*>(frame.get()))
    typed->setDataType(model.dataType());
  // A model can name the type without having a palette.
  if (auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&model))
    setPalette(*frame, *palette);
  frame_ = std::move(frame);
  size_ = size;
  model_.reset(model.clone());
  hasOwnAlphas_ = isOnWhite_ = false;
  scaledPlace_.reset();
}

bool FileWriteDescriptorImp::requiredPropertiesSet() const {
  return frame_ && frame_->requiredPropertiesSet();
}

FormatCodecPropertySetIterator* FileWriteDescriptorImp::newPropertySetIterator() {
  return frame_ ? frame_->newPropertySetIterator() : nullptr;
}

FormatCodecPropertyInterface* FileWriteDescriptorImp::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) const {
  return frame_ ? frame_->getProperty(identifier) : nullptr;
}

FormatCodecPropertyInterface* FileWriteDescriptorImp::getProperty(
    StringBuffer name) const {
  return frame_ ? frame_->getProperty(name) : nullptr;
}

bool FileWriteDescriptorImp::setProperty(FormatCodecPropertyInterface const* property) {
  if (!frame_ || !frame_->setProperty(property)) return false;
  auto const* const own = dynamic_cast<FormatCodecTransparency const*>(property);
  std::array<unsigned char, 256> alphas;
  hasOwnAlphas_ |= own && own->getPaletteAlphas(alphas.data());
  if (dynamic_cast<FormatCodecCorrelation const*>(property)) scaledPlace_.reset();
  return true;
}

bool FileWriteDescriptorImp::setProperties(FileReadDescriptor const* source) {
  if (!frame_ || !source) return false;
  DataModel const& model = *source->dataModel();
  // Some formats write the alphas of colours only when they are asked to.
  FormatCodecTransparency const alphaChannel(FormatCodecTransparency::AlphaChannel);
  bool const isAlphaTaken =
      isTransparent(model) && hasAlpha(*model_) && frame_->setProperty(&alphaChannel);
  // Light comes multiplied by its alpha, and skies and flames often have none. Files of
  // other floats say that they have one.
  std::unique_ptr<FormatCodecPropertyInterface> const alpha(
      source->getProperty(FormatCodecPropertyInterface::TransparencyProperty));
  isOnWhite_ |= isTransparent(model) && !isAlphaTaken && (alpha || !isFloat(model));
  std::unique_ptr<FormatCodecPropertySetIterator> const properties(
      source->newPropertySetIterator());
  if (!properties) return false;  // some formats have none, but an alpha
  bool const turned = isTurned(*source, size_);
  Size shown;
  source->getOrientedSize(shown);
  bool allTaken = true;
  std::optional<bool> isPlaced;  // none before the first place
  for (properties->start(); !properties->endOfList(); properties->step()) {
    FormatCodecPropertyInterface* const property = properties->openProperty();
    if (auto const* const place = dynamic_cast<FormatCodecCorrelation const*>(property)) {
      // It lies in one place: the first that its format takes.
      if (isWhole(*place) && !isPlaced.value_or(false)) {
        auto scaled = scaledPlace(*place, shown, size_);
        // A side file that it shares with the source can't take another place.
        isPlaced =
            (!scaled || frame_->setProperty(scaled.get())) && frame_->setProperty(place);
        scaledPlace_ = *isPlaced ? std::move(scaled) : nullptr;
      }
      properties->closeProperty();
      continue;
    }
    if (auto* const density = dynamic_cast<FormatCodecDensity*>(property);
        density && turned) {
      double x = 0, y = 0;
      density->getValues(x, y);
      density->setValues(y, x);
    }
    if (holdsFor(*property, model, *model_))
      allTaken &= frame_->setProperty(property) || setDensity(*frame_, property);
    // Between palettes and into an alpha channel the rows bring them; else they are lost.
    else if (dynamic_cast<FormatCodecTransparency const*>(property))
      allTaken &= isAlphaTaken ||
                  (model.dataModelType() == DataModelAttributes::TypeRgbPalette &&
                   model_->dataModelType() == DataModelAttributes::TypeRgbPalette);
    properties->closeProperty();
  }
  return allTaken && isPlaced.value_or(true);
}

int FileWriteDescriptorImp::writeImageFrame(RowProviderInterface* rows) {
  std::unique_ptr<RowProviderInterface> input(rows);
  if (!writeFile_ || !frame_ || !input) return 0;
  if (scaledPlace_) frame_->setProperty(scaledPlace_.get());
  if (isOnWhite_ && isTransparent(*input->dataModel()))
    input = onWhite(std::move(input), *model_);
  input = rowsFor(*model_, std::move(input));
  // What indices stand for is up to the rows.
  if (auto const* const palette =
          dynamic_cast<RgbPaletteModel const*>(input->dataModel());
      palette && model_->dataModelType() == DataModelAttributes::TypeRgbPalette &&
      !isBlank(*palette)) {
    // Some formats have palettes of one length only.
    auto const* const own = dynamic_cast<RgbPaletteModel const*>(model_.get());
    setPalette(*frame_, *palette, own ? own->numEntries() : 0);
    if (!hasOwnAlphas_) setAlphas(*frame_, *palette);
  }
  input.reset(redFirst(input.release()));
  input.reset(joinBitonal(input.release(), BitonalModel::whiteBlack()));
  RowProviderToRowIterator iterator(input.release());
  return writeFile_->writeImageFileFrame(frame_.get(), &iterator);
}

void FileWriteDescriptorImp::closeFile() {
  frame_.reset();
  writeFile_.reset();
}

}  // namespace Orvi
