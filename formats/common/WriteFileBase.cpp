/*
 * Collects what a client says of an image before it is written, and decides where its place goes:
 * into the file, into side files, or both. Size, model, bits and palette gather in `format_`.
 * `setProperty` hands rows, columns and bits used to the search for a side file, so these must be
 * set before a place is. Places found beside the image gather in `correlations_`, from which
 * `getProperty` answers through `placeBeside` and which `finish` writes at the end.
 */
#include "formats/common/WriteFileBase.h"

#include <algorithm>
#include <memory>

#include "formats/common/geo/PlaceToWrite.h"
#include "formats/common/geo/PlaceValues.h"
#include "formats/common/geo/SideFileOwner.h"

namespace CodecSupport {

WriteFileBase::WriteFileBase(Orvi::ImageFormatCodec const& codec) : codec_(codec) {}

Orvi::ImageFormatCodec const* WriteFileBase::formatCodec() const { return &codec_; }

bool WriteFileBase::setFileName(Orvi::FileSpecifier const& file) {
  // After a refusal the earlier name stays.
  if (file.type() != Orvi::FileSpecifier::Path) return false;
  file_ = file;
  return true;
}

Orvi::FileSpecifier const& WriteFileBase::fileName() const { return file_; }
int WriteFileBase::numFilesInClosureSet() { return 1; }
Orvi::FileSpecifier WriteFileBase::getClosureSetMember(int) { return file_; }

WriteFrameBase::WriteFrameBase(SideFiles sideFiles) : sideFiles_(std::move(sideFiles)) {}

bool WriteFrameBase::setDimensions(int rows, int columns) {
  format_.rows = rows;
  format_.columns = columns;
  return true;
}

bool WriteFrameBase::setDataModel(Orvi::DataModelAttributes::DataModelType type) {
  format_.model = type;
  return true;
}

bool WriteFrameBase::setBitsPerPixel(int) { return true; }

bool WriteFrameBase::setBitsUsedPerPixel(int bits) {
  format_.bitsUsed = bits;
  return true;
}

bool WriteFrameBase::setNumPaletteEntries(int count) {
  // An entry takes three bytes, so 256 entries make 768. A refused count leaves the palette as it
  // was.
  if (count < 0 || count > 256) return false;
  format_.palette.resize(static_cast<std::size_t>(count) * 3);
  return true;
}

bool WriteFrameBase::setPaletteEntries(unsigned char* entries) {
  // The palette's size decides how much is read, so the count must be set first: after a count of
  // 16, `entries` must hold 48 bytes.
  std::copy_n(entries, format_.palette.size(), format_.palette.begin());
  return true;
}

Orvi::FormatCodecPropertyInterface* WriteFrameBase::getProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // The list lives only for this call; the property found is released to the caller, who then owns
  // it.
  std::unique_ptr<PropertyList> const list(newPropertySetIterator());
  return list ? filledIn(firstProperty(*list, identifier)).release() : nullptr;
}

Orvi::FormatCodecPropertyInterface* WriteFrameBase::getProperty(
    Orvi::StringBuffer const& name) {
  std::unique_ptr<PropertyList> const list(newPropertySetIterator());
  return list ? filledIn(firstProperty(*list, name)).release() : nullptr;
}

Property WriteFrameBase::placeBeside() const {
  // The frame's own valid place wins over that of its source. With neither, the result is null.
  Property own = firstValidCorrelation(correlations_.get());
  return own || !source_ ? std::move(own) : Property(source_->clone());
}

Property WriteFrameBase::filledIn(Property offered) const {
  // A null `offered` fails this cast too and is returned as it came.
  if (auto* const place = dynamic_cast<Orvi::FormatCodecCorrelation*>(offered.get()))
    if (Property const beside = placeBeside())
      fillIn(*place, dynamic_cast<Orvi::FormatCodecCorrelation const&>(*beside));
  return offered;
}

void WriteFrameBase::fillIn(Orvi::FormatCodecCorrelation& offered,
                            Orvi::FormatCodecCorrelation const& place) const {
  copyPlace(place, offered);
}

bool WriteFrameBase::setProperty(Orvi::FormatCodecPropertyInterface const* property) {
  auto const* const given = dynamic_cast<Orvi::FormatCodecCorrelation const*>(property);
  if (!given || !given->isValid()) return false;
  // The arc seconds are replaced in a copy, since the client's property is const.
  Property const copy(given->clone());
  auto& place = dynamic_cast<Orvi::FormatCodecCorrelation&>(*copy);
  replaceArcSeconds(place);

  // The source is remembered before the search below, which uses it, and stays remembered even if
  // this call then answers false.
  if (auto const* const owner = dynamic_cast<SideFileOwner const*>(&place);
      owner && !owner->isOutput)
    source_.reset(dynamic_cast<Orvi::FormatCodecCorrelation*>(place.clone()));
  bool const isInside = belongsInside(place);
  PropertyList beside;
  // A place that belongs inside is sought beside the image too only if it is a client's side file.
  bool const isBeside =
      (!isInside || isClientsSideFile(place, sideFiles_.get())) &&
      choosePlace(place, sideFiles_.get(), format_.rows, format_.columns,
                  format_.bitsUsed, beside, source_.get());
  // `storeInside` has two uses: it is required for a place that belongs inside, and the last
  // resort for one that found no side file. If it fails, `correlations_` is still unchanged.
  if ((isInside || !isBeside) && !storeInside(place)) return false;
  // The places set before are moved first, so that the new ones appended next aren't moved with
  // them.
  moveSideFiles(correlations_.get(), place);
  appendCorrelations(&beside, *correlations_);
  return true;
}

bool WriteFrameBase::belongsInside(Orvi::FormatCodecCorrelation const&) const {
  return false;
}

bool WriteFrameBase::storeInside(Orvi::FormatCodecCorrelation const&) { return false; }

void WriteFrameBase::resetProperties() {}
bool WriteFrameBase::requiredPropertiesSet() const { return true; }

bool WriteFrameBase::finish(int bitsPerPixel, std::function<bool()> const& complete) {
  PendingSideFiles sideFiles =
      writeSideFiles(correlations_.get(), format_.rows, format_.columns, bitsPerPixel);
  // On false, `takePlace` is never reached, so no side file gets its name for an image that
  // failed.
  if (!complete()) return false;
  sideFiles.takePlace();
  return true;
}

}  // namespace CodecSupport
