/*
 * Makes a list of frames from a file's directory and hands them out by index. `construct` fills
 * `slots_` once, each slot holding the file with the rows and the number of the directory entry
 * behind it; the frame count and the closure set are read from that list. A frame takes its rows
 * from a file or the client's stream, but asks its container for the entry that describes it.
 */
#include "formats/RLC/RlcReadFile.h"

#include "formats/RLC/RlcProperties.h"
#include "formats/RLC/RlcRowIterator.h"

using Drawing::DirectoryEntry;
using Orvi::FileSpecifier;

RlcReadFile::RlcReadFile(Orvi::ImageFormatCodec const& codec, FileSpecifier const& file,
                         Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {
  // Needed only while the slots are made; it closes when the constructor ends.
  FormatStreamIo stream(file);
  construct(stream, finder);
}

RlcReadFile::RlcReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::DataStreamInterface* stream)
    : ReadFileBase(codec), clientStream_(dynamic_cast<Drawing::Stream*>(stream)) {
  // A stream of another type, or one that can't be opened for reading, leaves the list empty.
  if (clientStream_ && clientStream_->open(Orvi::DataStreamInterface::Read))
    construct(*clientStream_, nullptr);
}

void RlcReadFile::construct(Drawing::Stream& stream, Orvi::FindFileInterface* finder) {
  auto const trailer = Drawing::readTrailer(stream);
  // A file long enough for a trailer must have a readable one, else it has no frames. A shorter
  // one goes on as a plain raster.
  if (!trailer && CodecSupport::streamSize(stream) > Drawing::trailerBytes) return;
  if (!trailer || !trailer->isDirectoryOf(Drawing::RlcCode)) {
    slots_.push_back({file_, 0});
    return;
  }
  for (int i = 0; i < std::ssize(trailer->entries); ++i) {
    DirectoryEntry const& entry = trailer->entries[i];
    if (entry.type == DirectoryEntry::RasterHeader) {
      // `i` counts all entries, not frames: if edits come first and the raster header second,
      // frame 0 has entry 1.
      slots_.push_back({file_, i});
    } else if (entry.type == DirectoryEntry::ImageReference) {
      // A reference that isn't found gets no slot, so the frames behind it move up by one.
      if (auto const found = findReferenced(stream, entry, finder))
        slots_.push_back({*found, i});
    }
  }
}

std::optional<FileSpecifier> RlcReadFile::findReferenced(
    Drawing::Stream& stream, DirectoryEntry const& entry,
    Orvi::FindFileInterface* finder) const {
  auto const parameters = Drawing::readImageParameters(stream, entry);
  if (!parameters) return std::nullopt;
  FileSpecifier const named(Orvi::AsciiStringBuffer(parameters->name.c_str()),
                            FileSpecifier::Path);
  // The stored name is tried as it stands, and the finder is asked only when that is no decodable
  // file.
  if (codec_.isDecodableFile(named, nullptr) == Orvi::ImageFormatCodec::Decodable)
    return named;
  FileSpecifier found;
  if (finder && finder->findReferencedFile(codec_, file_, named, found)) return found;
  return std::nullopt;
}

// One member for each frame, so a file that is referenced twice counts twice.
int RlcReadFile::numFilesInClosureSet() const { return numFrames(); }

FileSpecifier RlcReadFile::getClosureSetMember(int index) const {
  return isFrame(index) ? slots_[index].file : FileSpecifier();
}

int RlcReadFile::numFrames() const { return static_cast<int>(slots_.size()); }

Orvi::ReadImageFileFrameInterface* RlcReadFile::getFrame(int index) {
  if (!isFrame(index)) return nullptr;
  if (clientStream_) return new RlcReadFileFrame(*this, index, *clientStream_);
  if (file_.type() != FileSpecifier::Path) return nullptr;
  // Side files are added only to the first frame.
  if (index > 0) return new RlcReadFileFrame(*this, index, slots_[index].file);
  // The file that was opened comes first, even when its first entry is a reference.
  return withSideFiles(std::make_unique<RlcReadFileFrame>(*this, 0, file_));
}

int RlcReadFile::getClosureSetMemberSegment(int index) const {
  return isFrame(index) ? slots_[index].entryIndex : -1;
}

// The frame keeps a reference to its container, which must outlive it.
RlcReadFileFrame::RlcReadFileFrame(RlcReadFile const& container, int index,
                                   FileSpecifier const& raster)
    : FrameBase(raster), container_(container), index_(index) {}

RlcReadFileFrame::RlcReadFileFrame(RlcReadFile const& container, int index,
                                   Drawing::Stream& raster)
    : FrameBase(raster), container_(container), index_(index) {}

Orvi::RowIteratorInterface* RlcReadFileFrame::getRowIterator() {
  return new RlcRowIteratorUC_1_1(stream(), format_.rows, format_.columns);
}

std::unique_ptr<CodecSupport::PropertyList> RlcReadFileFrame::readProperties() const {
  // The container's directory is read again for this frame's entry. Raster edits belong to the
  // whole file and are given with frame 0 only.
  return std::make_unique<RlcPropertySetIterator>(
      container_.fileName(), container_.getClosureSetMemberSegment(index_), index_ == 0);
}
