#include "core/file/FileWriteDescriptorImp.h"

#include <array>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "core/codec/WriteDataTypeInterface.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/RowProviderToRowIterator.h"
#include "core/model/BitonalModel.h"
#include "core/model/JoinBitonal.h"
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

namespace Orvi {

namespace {

[[noreturn]] void fail(char const* message) {
  throw new FileDescriptorException(AsciiStringBuffer(message),
                                    FileDescriptorException::NoCodec);
}

void setPalette(WriteImageFileFrameInterface& frame, RgbPaletteModel const& model) {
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
  frame.setNumPaletteEntries(count);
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

/// Whether an image of that size has the rows of `source` as columns.
bool isTurned(FileReadDescriptor const& source, Size size) {
  Size stored;
  source.getDataSize(stored);
  return source.dataOrientation() >= OrientationTransposed &&
         size == Size(stored.height, stored.width);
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

/// Whether an image can be put there.
bool isWhole(FormatCodecCorrelation const& place) {
  return place.isValid() && !dynamic_cast<CornerOnly const*>(&place);
}

/// Writers get 1 as the darker bit. The alphas of `source` go with their colours.
void followComplement(FormatCodecPropertyInterface* property, DataModel const* source) {
  auto* const transparency = dynamic_cast<FormatCodecTransparency*>(property);
  auto const* const bits = dynamic_cast<BitonalModel const*>(source);
  std::array<unsigned char, 256> alphas;
  if (!transparency || !bits || bits->darkerBit() != 0 ||
      !transparency->getPaletteAlphas(alphas.data()))
    return;
  std::swap(alphas[0], alphas[1]);
  transparency->setPaletteAlphas(alphas.data());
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
  isBitonal_ = model.dataModelType() == DataModelAttributes::TypeBitonal;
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
  return frame_ && frame_->setProperty(property);
}

bool FileWriteDescriptorImp::setProperties(FileReadDescriptor const* source) {
  if (!frame_ || !source) return false;
  std::unique_ptr<FormatCodecPropertySetIterator> const properties(
      source->newPropertySetIterator());
  if (!properties) return false;
  bool const turned = isTurned(*source, size_);
  bool allTaken = true;
  std::optional<bool> isPlaced;  // none before the first place
  for (properties->start(); !properties->endOfList(); properties->step()) {
    FormatCodecPropertyInterface* const property = properties->openProperty();
    if (auto const* const place = dynamic_cast<FormatCodecCorrelation const*>(property)) {
      // It lies in one place: the first that its format takes.
      if (isWhole(*place) && !isPlaced.value_or(false))
        isPlaced = frame_->setProperty(place);
      properties->closeProperty();
      continue;
    }
    if (auto* const density = dynamic_cast<FormatCodecDensity*>(property);
        density && turned) {
      double x = 0, y = 0;
      density->getValues(x, y);
      density->setValues(y, x);
    }
    if (isBitonal_) followComplement(property, source->dataModel());
    if (!frame_->setProperty(property) && !setDensity(*frame_, property))
      allTaken = false;
    properties->closeProperty();
  }
  return allTaken && isPlaced.value_or(true);
}

int FileWriteDescriptorImp::writeImageFrame(RowProviderInterface* rows) {
  std::unique_ptr<RowProviderInterface> input(rows);
  if (!writeFile_ || !frame_ || !input) return 0;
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
