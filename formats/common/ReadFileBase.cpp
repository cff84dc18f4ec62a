/*
 * Gives an image of one file and one frame its standard answers, and joins the frame with the
 * places told by side files. The file finds these once, when it is opened with a finder, and holds
 * them as a shared, constant list. `ReadFileBase::withSideFiles` lets a frame fit copies to its
 * own size and keep the valid ones; `ReadFrameBase::withSideFiles` later appends them to the
 * frame's own properties. The codec must have filled `format_` before the first of these steps,
 * which reads size, orientation and resolution from it.
 */
#include "formats/common/ReadFileBase.h"

#include <algorithm>
#include <utility>

#include "formats/common/geo/FormatCodecWorldCorrelation.h"

using Orvi::DataModelAttributes;

namespace CodecSupport {

namespace {

/// Such a place counts only where an image has no other, and never turns it.
bool canBeAnotherImages(Property const& place) {
  // Null and every other kind of correlation answer false.
  auto const* const world = dynamic_cast<FormatCodecWorldCorrelation const*>(place.get());
  return world && world->isAnyImages();
}

}  // namespace

ReadFileBase::ReadFileBase(Orvi::ImageFormatCodec const& codec,
                           Orvi::FileSpecifier const& file)
    : codec_(codec), file_(file) {}

// The identity noted here is what `isWrittenOver` and `shareSideFiles` compare with later.
ReadFileBase::ReadFileBase(Orvi::ImageFormatCodec const& codec,
                           Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : codec_(codec),
      file_(file),
      sideFiles_(findSideFiles(codec, file, finder)),
      identity_(Orvi::identityOf(file)) {}

// Drops what this file found itself, even for a null list. The shared list is never altered: for
// new content a separate one takes its place.
void ReadFileBase::shareSideFiles(ReadFileBase const& source) {
  sideFiles_ = source.sideFiles_;
  if (sideFiles_ && identity_ != source.identity_)
    sideFiles_ = withNewContent(*sideFiles_);
}

// Both tests count: a path that now leads to a different file is not the same image written over.
bool ReadFileBase::isWrittenOver() const {
  Orvi::FileIdentity const now = Orvi::identityOf(file_);
  return now != identity_ && now.isSameFile(identity_);
}

bool ReadFileBase::hasSideFiles() const {
  if (!sideFiles_) return false;
  // The search wants a list it may change, while `sideFiles_` is constant and may be shared with
  // other open files.
  CorrelationPropertySetIterator found(*sideFiles_);
  return firstValidCorrelation(&found) != nullptr;
}

// The caller owns the frame. Its orientation may change here, so it should be asked only
// afterwards.
Orvi::ReadImageFileFrameInterface* ReadFileBase::withSideFiles(
    std::unique_ptr<ReadFrameBase> frame) const {
  if (frame && sideFiles_) frame->readSideFiles(*sideFiles_);
  return frame.release();
}

Orvi::ImageFormatCodec const* ReadFileBase::formatCodec() const { return &codec_; }
Orvi::FileSpecifier const& ReadFileBase::fileName() const { return file_; }
int ReadFileBase::numFilesInClosureSet() const { return 1; }
Orvi::FileSpecifier ReadFileBase::getClosureSetMember(int) const { return file_; }
int ReadFileBase::numFrames() const { return 1; }

FrameFormat bitonalFormat(int rows, int columns) {
  return {.rows = rows,
          .columns = columns,
          .model = DataModelAttributes::TypeBitonal,
          .bitsPerPixel = DataModelAttributes::Bits1,
          .bitsUsed = 1};
}

void ReadFrameBase::readSideFiles(CorrelationPropertySetIterator const& sideFiles) {
  // Side files refer to the upright picture. Stored as 2000 rows of 3000 columns in a transposed
  // orientation, it is 3000 high and 2000 wide. The test relies on the orientations that exchange
  // rows and columns standing from `OrientationTransposed` on.
  int height = format_.rows, width = format_.columns;
  if (!format_.isPlacedAsStored && format_.orientation >= Orvi::OrientationTransposed)
    std::swap(height, width);
  CorrelationPropertySetIterator own(sideFiles);
  CodecSupport::readSideFiles(&own, height, width, format_.resolution,
                              format_.resolutionUnits);
  // Clones, because `own` ends with this method while the frame keeps its places.
  for (own.start(); !own.endOfList(); own.step())
    if (auto const* place =
            dynamic_cast<Orvi::FormatCodecCorrelation const*>(own.openProperty());
        place->isValid())
      places_.emplace_back(place->clone());
  // Must be read before the orientation is reset below.
  bool const isTurned =
      format_.isPlacedAsStored && format_.orientation != Orvi::OrientationTopDown;
  if (places_.size() > 1 || isTurned) std::erase_if(places_, canBeAnotherImages);
  // A place that is left describes the rows as stored, so they are reported as upright. Doubtful
  // places have to be gone by now, or one of them would reset the orientation too.
  if (format_.isPlacedAsStored && !places_.empty())
    format_.orientation = Orvi::OrientationTopDown;
}

PropertyList* ReadFrameBase::withSideFiles(
    std::unique_ptr<PropertyList> properties) const {
  Property const own = firstValidCorrelation(properties.get());
  // A mere corner doesn't count as a place of the frame's own, so doubtful side files are still
  // added beside it.
  bool const isPlaced = own && !dynamic_cast<Orvi::CornerOnly const*>(own.get());
  for (auto const& place : places_)
    if (!isPlaced || !canBeAnotherImages(place)) properties->appendProperty(place.get());
  // Rewinds, so that the caller begins at the first property.
  properties->start();
  return properties.release();
}

bool ReadFrameBase::isSupportedAccessMethod(AccessMethod method) const {
  return method == SequentialRows;
}

int ReadFrameBase::index() const { return 0; }

// The size as stored, even where `readSideFiles` exchanged the two for its own use.
void ReadFrameBase::dimensions(int& rows, int& columns) const {
  rows = format_.rows;
  columns = format_.columns;
}

DataModelAttributes::DataModelType ReadFrameBase::dataModel() const {
  return format_.model;
}

DataModelAttributes::BitsPerPixel ReadFrameBase::bitsPerPixel() const {
  return format_.bitsPerPixel;
}

int ReadFrameBase::bitsUsedPerPixel() const { return format_.bitsUsed; }
DataModelAttributes::DataType ReadFrameBase::dataType() const { return format_.dataType; }

DataModelAttributes::BitFields ReadFrameBase::bitFields() const {
  return format_.bitFields;
}

Orvi::Orientation ReadFrameBase::dataOrientation() { return format_.orientation; }

int ReadFrameBase::numPaletteEntries() {
  return static_cast<int>(format_.palette.size() / 3);
}

void ReadFrameBase::getPaletteEntries(int count, unsigned char* entries) {
  // A negative count is made 0 before the cast, which would turn it into a huge size. Asking for
  // 300 entries of a palette of 256 copies 768 bytes and leaves the rest of `entries` untouched.
  std::size_t const wanted = static_cast<std::size_t>(std::max(count, 0)) * 3;
  std::copy_n(format_.palette.begin(), std::min(wanted, format_.palette.size()), entries);
}

bool ReadFrameBase::canProvideTileSize(int, int*) const { return false; }

Orvi::FormatCodecPropertyInterface* ReadFrameBase::getProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // The codec builds a new list for each question. The property found is a copy, so it outlives
  // the list and belongs to the caller.
  std::unique_ptr<PropertyList> const list(newPropertySetIterator());
  return list ? firstProperty(*list, identifier).release() : nullptr;
}

Orvi::FormatCodecPropertyInterface* ReadFrameBase::getProperty(
    Orvi::StringBuffer const& name) {
  std::unique_ptr<PropertyList> const list(newPropertySetIterator());
  return list ? firstProperty(*list, name).release() : nullptr;
}

}  // namespace CodecSupport
