#pragma once

#include <optional>
#include <vector>

#include "formats/common/drawing/DrawingFrame.h"

/// A frame for the file's own raster, and one for each referenced file that is found.
class RlcReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened. `finder` may be null.
  RlcReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);
  /// The stream stays the caller's. One that can't seek has no frames.
  RlcReadFile(Orvi::ImageFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  int numFilesInClosureSet() const override;
  /// No file for what is no frame's index.
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;
  /// The directory entry that made a frame, -1 for what is no frame's index.
  int getClosureSetMemberSegment(int index) const;

 private:
  struct Slot {
    Orvi::FileSpecifier file;
    int entryIndex;
  };

  void construct(Drawing::Stream& stream, Orvi::FindFileInterface* finder);
  std::optional<Orvi::FileSpecifier> findReferenced(
      Drawing::Stream& stream, Drawing::DirectoryEntry const& entry,
      Orvi::FindFileInterface* finder) const;
  bool isFrame(int index) const { return index >= 0 && index < numFrames(); }

  Drawing::Stream* const clientStream_ = nullptr;
  std::vector<Slot> slots_;
};

class RlcReadFileFrame : public Drawing::FrameBase {
 public:
  /// `raster` is the file of the rows; the properties are those of `container`.
  RlcReadFileFrame(RlcReadFile const& container, int index,
                   Orvi::FileSpecifier const& raster);
  RlcReadFileFrame(RlcReadFile const& container, int index, Drawing::Stream& raster);

  int index() const override { return index_; }
  Orvi::RowIteratorInterface* getRowIterator() override;

 private:
  std::unique_ptr<CodecSupport::PropertyList> readProperties() const override;

  RlcReadFile const& container_;
  int const index_;
};
