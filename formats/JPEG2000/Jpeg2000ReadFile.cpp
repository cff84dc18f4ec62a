#include "formats/JPEG2000/Jpeg2000ReadFile.h"

#include "formats/JPEG2000/Jpeg2000Properties.h"
#include "formats/JPEG2000/Jpeg2000RowIterator.h"

using Orvi::FormatCodecPropertyInterface;

Jpeg2000ReadFile::Jpeg2000ReadFile(Orvi::ImageFormatCodec const& codec,
                                   Orvi::FileSpecifier const& file,
                                   CodecSupport::SideFiles sideFiles)
    : ReadFileBase(codec, file), sideFiles_(std::move(sideFiles)) {}

Orvi::ReadImageFileFrameInterface* Jpeg2000ReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  return new Jpeg2000ReadFileFrame(file_, CodecSupport::copyOf(sideFiles_.get()));
}

Jpeg2000ReadFileFrame::Jpeg2000ReadFileFrame(Orvi::FileSpecifier const& file,
                                             CodecSupport::SideFiles sideFiles)
    : sideFiles_(std::move(sideFiles)), view_(Jp2View::open(file)) {
  if (!view_) CodecSupport::failCorrupt();
  int const bands = view_->numBands();
  if (bands != 1 && bands != 3 && bands != 4)
    CodecSupport::fail("Unsupported data model",
                       Orvi::FormatCodecException::UnsupportedPixelFormat);
  setFormat(view_->size(), bands == 1 ? 8 : 24);
  place_ = view_->readGeoReference();
  CodecSupport::readSideFiles(sideFiles_.get(), format_.rows, format_.columns);
}

Orvi::RowIteratorInterface* Jpeg2000ReadFileFrame::getRowIterator() {
  if (format_.bitsUsed == 8) return new Jpeg2000RowIteratorUC_8_8(*view_);
  return new Jpeg2000RowIteratorUC_24_32(*view_);
}

Orvi::FormatCodecPropertySetIterator* Jpeg2000ReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<Jpeg2000PropertySetIterator>();
  auto const appendText = [&](std::string const& text,
                              Jpeg2000StringProperty::TypeId type) {
    if (!Jp2GeoReference::isNamed(text)) return;
    Jpeg2000StringProperty const property(Orvi::AsciiStringBuffer(text.c_str()), type);
    list->appendProperty(&property);
  };
  if (place_) {
    Jpeg2000Correlation const own(*place_);
    list->appendProperty(&own);
    appendText(place_->datum, Jpeg2000StringProperty::Datum);
    appendText(place_->projection, Jpeg2000StringProperty::Projection);
  }
  CodecSupport::appendValidCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* Jpeg2000ReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier != FormatCodecPropertyInterface::CorrelationProperty) return nullptr;
  return ScaledFrameBase::getProperty(identifier);
}

FormatCodecPropertyInterface* Jpeg2000ReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  CodecSupport::PropertyList valid;
  CodecSupport::appendValidCorrelations(sideFiles_.get(), valid);
  return CodecSupport::firstProperty(valid, name).release();
}
