/*
 * Turns a TIFF into a numbered list of frames and opens them on request. The constructors walk the
 * directories once and note the offsets of those that yield frames; getFrame looks a number up
 * there and opens a separate handle at that offset. A frame first reads the layout of its
 * directory, on which its row iterators, tiles and property lists build. The lists are made when
 * first asked for and then kept, so the methods that use them hold the handle's lock.
 */
#include "formats/TIFF/TiffReadFile.h"

#include <tiffio.h>

#include <utility>

#include "formats/TIFF/GeoTIFFUtils.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"
#include "formats/TIFF/TiffIstCorrelation.h"
#include "formats/TIFF/TiffLocal.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffProperties.h"
#include "formats/TIFF/TiffRowIterator.h"

using Orvi::FormatCodecPropertyInterface;

namespace {

constexpr unsigned int swappedOrderText = 14173, nativeOrderText = 14174;

[[noreturn]] void fail(char const* message) {
  throw new Orvi::ORVIException(Orvi::AsciiStringBuffer(message));
}

/// A client's stream that several frames read: the first opens it, the last closes it.
class SharedStream : public Orvi::SeekableDataStreamInterface {
 public:
  explicit SharedStream(Orvi::SeekableDataStreamInterface& stream) : stream_(stream) {}

  void read(int count, unsigned char* bytes, int& got) override {
    stream_.read(count, bytes, got);
  }
  bool write(int, unsigned char const*) override { return false; }
  // With two readers the count is 2: the first close leaves 1, the second closes the client's
  // stream. A failed open leaves the count alone, so only a successful one may be paired with a
  // close. Later readers join in the mode of the first.
  bool open(StreamMode mode) override {
    if (numReaders_ == 0 && !stream_.open(mode)) return false;
    ++numReaders_;
    return true;
  }
  bool reset() override { return stream_.reset(); }
  void close() override {
    if (--numReaders_ == 0) stream_.close();
  }
  // The position is shared as well: a reader can't count on finding it where it left it.
  int seek(int offset, SeekBase base) override { return stream_.seek(offset, base); }

 private:
  Orvi::SeekableDataStreamInterface& stream_;
  int numReaders_ = 0;
};

}  // namespace

// opened_ has to be set before frames_, whose walk reads through it. The handle of the walk ends
// with it.
TiffReadFile::TiffReadFile(TiffFormatCodec const& codec, Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder),
      opened_(CodecSupport::openFile(file)),
      frames_(framesOf(TiffHandle::open(opened_, file.path().c_str()))) {}

TiffReadFile::TiffReadFile(TiffFormatCodec const& codec,
                           Orvi::DataStreamInterface* stream)
    : ReadFileBase(codec) {
  // The cast gives null for a null stream too, so that also ends in the exception.
  auto* const seekable = dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream);
  if (!seekable) fail("Non-seekable streaming interface used");
  stream_ = std::make_shared<SharedStream>(*seekable);
  frames_ = framesOf(TiffHandle::open(*stream_));
}

std::shared_ptr<TiffFrameTable const> TiffReadFile::framesOf(
    std::unique_ptr<TiffHandle> handle) const {
  auto frames = std::make_shared<TiffFrameTable>();
  if (!handle) return frames;
  do {
    auto const layout = readTiffLayout(handle->get());
    // A directory without a readable layout counts as 0 frames and is passed over, which doesn't
    // end the walk. One that holds several grey samples can count more than once.
    int const count =
        layout ? layout->numFrames(codec().isLzwReadable(), codec().foreignWriter()) : 0;
    if (count > 0 && !frames->add(TIFFCurrentDirOffset(handle->get()), count)) break;
  } while (handle->toNextDirectory());
  return frames;
}

TiffFormatCodec const& TiffReadFile::codec() const {
  return static_cast<TiffFormatCodec const&>(codec_);
}

int TiffReadFile::numFrames() const { return frames_->numFrames(); }

Orvi::ReadImageFileFrameInterface* TiffReadFile::getFrame(int index) {
  if (index < 0 || index >= numFrames()) return nullptr;
  TiffFrameTable::Place const place = frames_->placeOf(index);
  if (stream_) return new TiffReadFileFrame(codec(), stream_, place);
  // Starting at the stored offset saves walking the directories before it. If the open gives null,
  // the frame's constructor throws.
  return withSideFiles(std::make_unique<TiffReadFileFrame>(
      codec(), TiffHandle::open(opened_, file_.path().c_str(), place.directoryOffset),
      place, hasSideFiles()));
}

TiffReadFileFrame::TiffReadFileFrame(TiffFormatCodec const& codec,
                                     std::unique_ptr<TiffHandle> handle,
                                     Place const& place, bool hasSideFiles)
    : codec_(codec), handle_(std::move(handle)), place_(place) {
  if (!readLayout(hasSideFiles)) fail("Invalid TIFF file tag parameter");
}

TiffReadFileFrame::TiffReadFileFrame(
    TiffFormatCodec const& codec,
    std::shared_ptr<Orvi::SeekableDataStreamInterface> stream, Place const& place)
    : codec_(codec),
      stream_(std::move(stream)),
      handle_(TiffHandle::open(*stream_, place.directoryOffset)),
      place_(place) {
  if (!readLayout(false)) fail("Invalid TIFF file parameter");
}

// Both constructors throw when this answers false, so the other methods can rely on a handle and a
// complete layout.
bool TiffReadFileFrame::readLayout(bool hasSideFiles) {
  if (!handle_) return false;
  tiff* const handle = handle_->get();
  auto layout = readTiffLayout(handle, hasSideFiles);
  // Samples count from 0: where the directory has 3 frames, sample 2 is the last to pass.
  if (!layout || place_.sample >= layout->numFrames(true, {})) return false;
  layout_ = std::move(*layout);
  format_ = layout_.frameFormat();
  GeoTIFFUtils::orient(handle, format_);
  // This comes after layout_ is filled, as TiffTiles is built from it. Frames of a stream get no
  // tiles_, and so no direct tiles.
  if (!stream_ && layout_.hasSquareTiles() &&
      (layout_.hasDirectTiles() || layout_.hasSubRegions()))
    tiles_ = std::make_unique<TiffTiles>(*handle_, layout_, place_.sample);
  return true;
}

bool TiffReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  switch (method) {
    case SequentialRows:
      return true;
    case DirectTiles:
      // Having tiles_ isn't enough, as it is also made for layouts that have sub-regions but no
      // direct tiles.
      return tiles_ && layout_.hasDirectTiles();
    case SubRegionRows:
      return !stream_ && layout_.hasSubRegions();
    default:
      return false;
  }
}

int TiffReadFileFrame::index() const { return place_.frame; }

// The iterator refers to handle_ and layout_ of this frame, so the frame must outlive it. The
// caller owns the iterator.
Orvi::RowIteratorInterface* TiffReadFileFrame::getRowIterator() {
  return TiffRowIterator::create(*handle_, layout_, place_.sample).release();
}

bool TiffReadFileFrame::canProvideTileSize(int, int*) const { return layout_.isTiled; }

CodecSupport::PropertyList& TiffReadFileFrame::tags() {
  if (tags_) return *tags_;
  tags_.reset(createTiffIterator(handle_->get(), layout_, codec_.isLzwReadable(), false));
  // The byte order stands in the file's header and not in a tag, so it is added to the list
  // separately. Swapped means that it differs from the order of this machine.
  auto const order = CodecSupport::codecText(
      TIFFIsByteSwapped(handle_->get()) ? swappedOrderText : nativeOrderText);
  TiffText const byteOrder(TiffFormatCodec::ByteOrderId, &order);
  tags_->appendProperty(&byteOrder);
  return *tags_;
}

// The GeoTIFF keys come before the private tag, and withSideFiles gets the list last. It is built
// in a local, so an exception on the way leaves correlations_ null and the next call starts
// afresh.
CodecSupport::PropertyList& TiffReadFileFrame::correlations() {
  if (correlations_) return *correlations_;
  auto own = std::make_unique<CodecSupport::PropertyList>();
  std::unique_ptr<Orvi::FormatCodecCorrelation> const fromKeys(
      TiffLocal::createGeoTiffProperty(handle_->get(), codec_, false));
  if (fromKeys && fromKeys->isValid()) own->appendProperty(fromKeys.get());
  std::unique_ptr<Orvi::FormatCodecCorrelation> const ist(getIstCorrelation());
  own->appendProperty(ist.get());
  correlations_.reset(withSideFiles(std::move(own)));
  return *correlations_;
}

Orvi::FormatCodecPropertySetIterator* TiffReadFileFrame::newPropertySetIterator() {
  std::scoped_lock const lock(handle_->lock());
  auto list = std::make_unique<TiffFormatCodecPropertySetIterator>();
  // Walking a kept list moves the cursor inside it, so the lock also keeps two threads from
  // stepping through the same list at once.
  for (auto* const part : {&tags(), &correlations()})
    for (part->start(); !part->endOfList(); part->step())
      list->appendProperty(part->openProperty());
  return list.release();
}

FormatCodecPropertyInterface* TiffReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  std::scoped_lock const lock(handle_->lock());
  // Correlations are looked up apart from the rest, so asking for another property doesn't build
  // the models of coordinates.
  bool const isCorrelation =
      identifier == FormatCodecPropertyInterface::CorrelationProperty;
  return CodecSupport::firstProperty(isCorrelation ? correlations() : tags(), identifier)
      .release();
}

FormatCodecPropertyInterface* TiffReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  std::scoped_lock const lock(handle_->lock());
  if (TiffPrivateTagHandler::isPrivateTag(name))
    return TiffPrivateTagHandler::getTag(handle_->get(), name);
  // Tags are searched before correlations, so they win when both have the name. Both lists are
  // made before the search starts, even if the first one has the answer.
  for (auto* const part : {&tags(), &correlations()})
    if (auto property = CodecSupport::firstProperty(*part, name))
      return property.release();
  return nullptr;
}

// The wanted edge has no influence: tiles of 256 by 256 give 256, and those of 256 by 128 give 0,
// as one number can't describe them.
int TiffReadFileFrame::getTileSize(int) {
  return layout_.tileWidth == layout_.tileLength ? static_cast<int>(layout_.tileLength)
                                                 : 0;
}

// Takes the position in tiles and turns it into pixels: with tiles of 256, row 2 and column 3
// start at pixel row 512 and column 768. False when there is no tiles_.
bool TiffReadFileFrame::getTileData(unsigned int tileRow, unsigned int tileColumn,
                                    unsigned char* pixels) {
  return tiles_ && tiles_->readPixels(tileRow * layout_.tileLength,
                                      tileColumn * layout_.tileWidth, pixels);
}

Orvi::FormatCodecCorrelation* TiffReadFileFrame::getIstCorrelation() {
  return TiffIstCorrelation::read(*handle_).release();
}
