#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/HeapOperators.h"
#include "core/base/Offset.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/file/FileReadDescriptorRep.h"
#include "core/model/DataModel.h"
#include "core/runtime/Files.h"

namespace Orvi {

/// What is open belongs to all who read it. The descriptor shares its file and the
/// selected frame with the rows that it hands out, and the last one closes them: rows go
/// on when another frame is selected, and when the descriptor is closed or gone. A copy
/// has a file and a frame of its own, so that another thread can read it. What was
/// written over in place is no longer what was opened: it is opened anew before a frame
/// is selected, pixels or properties are read, or the descriptor is copied.
///
/// Images, pagers and transforms call the operations below the constructor directly.
class FileReadDescriptorImp : public FileReadDescriptorRep, public HeapOperators {
 public:
  FileReadDescriptorImp();
  FileReadDescriptorImp(FileReadDescriptorImp const& other) = delete;
  FileReadDescriptorImp& operator=(FileReadDescriptorImp const& other) = delete;

  bool isSupportedAccessMethod(FileReadDescriptor::MethodType method);
  /// The size of the tiles that can be read directly when `wanted` is asked for.
  bool getTileSize(DataModel::TileSize wanted, DataModel::TileSize& available);
  /// A region of the frame as stored.
  RowProviderInterface* read(Size const& size, Offset const& offset);
  /// The region delivered at another size.
  RowProviderInterface* read(Size const& size, Offset const& offset,
                             Size const& scaledSize);
  /// See SubSamplingInterface.
  bool getAvailableResolution(Size const& full, Size const& wanted, Size& nearest,
                              Size& toRead);
  /// The frame, opened when it isn't; null when none can be. It stays the descriptor's.
  ReadImageFileFrameInterface* fileFrameInterface() const;
  bool isStream() const;
  /// Whether the files have other content by now than what was opened. Several threads
  /// can ask while nobody opens or closes the descriptor.
  bool isWrittenOver() const;
  /// Opens the files anew when they were written over in place since. Throws when the
  /// frame is gone, or has pixels that its users have no room for.
  void renew() const;

  void construct(FileSpecifier const& file, FindFileInterface* finder) override;
  void construct(FileSpecifier const& file, ImageFormatCodec const* codec,
                 FindFileInterface* finder) override;
  void construct(DataStreamInterface* stream, ImageFormatCodec const* codec) override;
  void construct(FileReadDescriptorRep* other) override;
  void open() const override;
  void close() const override;
  void getFileSpecifier(FileSpecifier& file) const override;
  void getDataSize(Size& size) const override;
  void getDataSize(int& rows, int& columns, int& depth) const override;
  Orientation dataOrientation() const override;
  void getOrientedSize(Size& size) const override;
  DataModel const* dataModel() const override;
  ImageFormatCodec const* formatCodec() const override;
  int numFrames() const override;
  int selectedFrame() const override;
  bool setFrame(int index) override;
  FileReadDescriptor::MethodType loadMethod() const override;
  FormatCodecPropertySetIterator* newPropertySetIterator() const override;
  FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const override;
  FormatCodecPropertyInterface* getProperty(StringBuffer name) const override;
  RowProviderInterface* read() override;
  RowProviderInterface* scaledRead(double const& factor,
                                   Resample::FilterTypes filter) override;
  int numClosureSetFiles() const override;
  FileSpecifier getClosureSetFilename(int index) const override;
  ~FileReadDescriptorImp() override;

 private:
  /// What those who hold the descriptor have made room for, and take its pixels to mean.
  struct Shape {
    int rows = 0, columns = 0, bitsUsed = 0;
    int model = 0, bitsPerPixel = 0, dataType = 0, orientation = 0;
    std::vector<std::uint8_t> palette{};
    bool operator==(Shape const&) const = default;
  };
  static Shape shapeOf(ReadImageFileFrameInterface& frame);
  /// Of the open file; null when it can't be read.
  std::shared_ptr<ReadImageFileFrameInterface> newFrame(int index) const;
  /// The file that has the descriptor's name just now.
  FileIdentity namedFile() const;
  /// That one, and those that the names of the open file lead to by now.
  std::vector<FileIdentity> filesWith(FileIdentity const& named) const;
  /// A copy of an open file of this codec; null when it can't be opened once more.
  std::unique_ptr<ReadImageFileInterface> openAgain(
      ReadImageFileInterface const& opened) const;
  /// The frame that would be read now; the one that was open when that can't be.
  ReadImageFileFrameInterface* describedFrame() const;
  /// In place of what was open. Throws unless the selected frame is there with the same
  /// shape.
  void openAnew(std::shared_ptr<ReadImageFileInterface const> opened) const;

  std::unique_ptr<FileSpecifier> file_;
  ImageFormatCodec const* codec_ = nullptr;
  // Queries open the file again after close().
  mutable std::shared_ptr<ReadImageFileInterface> readFile_;
  mutable std::shared_ptr<ReadImageFileFrameInterface> frame_;  // keeps its file
  mutable std::vector<FileIdentity> files_;                     // that were opened last
  std::unique_ptr<DataModel> dataModel_;
  mutable Shape shape_;  // of the selected frame
  int selectedFrame_ = -1;
  bool isStream_ = false;
  bool hasOwnFinder_ = false;  // other than the session's; it can be gone by now
};

}  // namespace Orvi
