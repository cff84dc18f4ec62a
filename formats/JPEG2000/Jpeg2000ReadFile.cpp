/*
 * Opens a JPEG 2000 file and hands out its single frame. The constructor opens the image and reads
 * its place once; if that gives no image, getFrame reports it. The frame shares the image with the
 * file and owns the view that its row iterators read through.
 */
#include "formats/JPEG2000/Jpeg2000ReadFile.h"

#include "formats/JPEG2000/Jpeg2000Properties.h"
#include "formats/JPEG2000/Jpeg2000RowIterator.h"

using Orvi::FormatCodecPropertyInterface;

Jpeg2000ReadFile::Jpeg2000ReadFile(Orvi::ImageFormatCodec const& codec,
                                   Orvi::FileSpecifier const& file,
                                   Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), image_(Jp2Image::open(file)) {
  if (image_) place_ = image_->readGeoReference();
}

Orvi::ReadImageFileFrameInterface* Jpeg2000ReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  if (!image_) CodecSupport::failCorrupt();
  std::size_t const bands = image_->bands().size();
  // CMYK has four bands too, and Lab three, so the count alone can't tell them from RGB.
  if ((bands != 1 && bands != 3 && bands != 4) || image_->isCmykOrLab())
    CodecSupport::fail("Unsupported data model",
                       Orvi::FormatCodecException::UnsupportedPixelFormat);
  return withSideFiles(std::make_unique<Jpeg2000ReadFileFrame>(image_, place_));
}

Jpeg2000ReadFileFrame::Jpeg2000ReadFileFrame(std::shared_ptr<Jp2Image const> image,
                                             std::optional<Jp2GeoReference> place)
    : view_(std::move(image)), place_(std::move(place)) {
  // Four bands also give 24 bits, as the colour iterator asks for bands 0, 1 and 2 alone.
  setFormat(view_.size(), view_.numBands() == 1 ? 8 : 24);
}

Orvi::RowIteratorInterface* Jpeg2000ReadFileFrame::getRowIterator() {
  if (format_.bitsUsed == 8) return new Jpeg2000RowIteratorUC_8_8(view_);
  return new Jpeg2000RowIteratorUC_24_32(view_);
}

Orvi::FormatCodecPropertySetIterator* Jpeg2000ReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<Jpeg2000PropertySetIterator>();
  auto const appendText = [&](std::string const& text,
                              Jpeg2000StringProperty::TypeId type) {
    if (!Jp2GeoReference::isNamed(text)) return;
    Jpeg2000StringProperty const property(Orvi::AsciiStringBuffer(text.c_str()), type);
    list->appendProperty(&property);
  };
  // If the file tells no place, the list holds just what withSideFiles adds.
  if (place_) {
    Jpeg2000Correlation const own(*place_);
    list->appendProperty(&own);
    appendText(place_->datum, Jpeg2000StringProperty::Datum);
    appendText(place_->projection, Jpeg2000StringProperty::Projection);
  }
  return withSideFiles(std::move(list));
}

FormatCodecPropertyInterface* Jpeg2000ReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // Datum and projection carry another identifier, so they get null here and are reached through
  // the iterator.
  if (identifier != FormatCodecPropertyInterface::CorrelationProperty) return nullptr;
  return ScaledFrameBase::getProperty(identifier);
}

FormatCodecPropertyInterface* Jpeg2000ReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  // This list starts empty, without the file's own correlation, datum and projection, so a name
  // isn't looked up among those.
  std::unique_ptr<CodecSupport::PropertyList> const places(
      withSideFiles(std::make_unique<CodecSupport::PropertyList>()));
  // The caller takes over the property that was found; the list itself ends here.
  return CodecSupport::firstProperty(*places, name).release();
}
