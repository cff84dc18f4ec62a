/*
 * Opens an image through its codec, keeps one selected frame of it and hands out providers for
 * that frame's rows, whole, by region or scaled. Opening by file or stream ends in setFrame(),
 * which sets the frame, its data model and its shape together. After close() the frame number and
 * shape stay, so that a query can open the file by name again; open() then refuses a frame that no
 * longer fits. Identities of the files, taken when they are opened, tell renew() whether their
 * content was replaced in place. Row providers share the frame, and the frame shares its file.
 */
#include "core/file/FileReadDescriptorImp.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <tuple>
#include <utility>

#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "core/codec/SideFileFinder.h"
#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FrameDataModel.h"
#include "core/file/ReadRowProviderImp.h"
#include "core/file/ResolvedFile.h"
#include "core/file/SkippingRowProvider.h"
#include "core/image/Ink.h"
#include "core/pipeline/Filtered.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "core/session/ORVISession.h"
#include "core/transform/ReorientFilter.h"
#include "core/transform/ResampleFilter.h"

namespace Orvi {

namespace {

using Exception = FileDescriptorException;
using Rows = std::unique_ptr<RowProviderInterface>;

[[noreturn]] void fail(char const* message, Exception::ExceptionType type) {
  throw new Exception(AsciiStringBuffer(message), type);
}

std::unique_ptr<ReadImageFileInterface> openImage(ImageFormatCodec const& codec,
                                                  FileSpecifier const& file,
                                                  FindFileInterface* finder) {
  return std::unique_ptr<ReadImageFileInterface>(finder ? codec.openImage(&file, *finder)
                                                        : codec.openImage(&file));
}

/// Whether rows of the frame can be held: a damaged header can claim any size.
bool isPossibleSize(ReadImageFileFrameInterface const& frame) {
  int rows = 0;
  int columns = 0;
  frame.dimensions(rows, columns);
  // Worked out in 64 bits, as columns times bits can pass the int range. A row is rounded up to
  // units of 8 bytes: 3 columns of 24 bits are 72 bits, (72 + 63) / 64 gives 2 units, so 16 bytes.
  // Only a single row is held against the limit, not the whole frame.
  std::int64_t const bits = DataModel::bitsPerPixel(frame.bitsPerPixel());
  return rows > 0 && columns > 0 &&
         (columns * bits + 63) / 64 * 8 <= std::numeric_limits<int>::max();
}

/// Rows of the frame through an iterator of the wanted kind.
template <typename Iterator>
std::unique_ptr<Iterator> rowsOf(ReadImageFileFrameInterface* frame, char const* caller) {
  std::unique_ptr<RowIteratorInterface> rows(frame ? frame->getRowIterator() : nullptr);
  // One test covers a missing frame, a missing iterator and one of another kind, as the cast of
  // null is null. An iterator of another kind still belongs to rows, which deletes it when fail()
  // throws.
  auto* const wanted = dynamic_cast<Iterator*>(rows.get());
  if (!wanted) fail(caller, Exception::NoRows);
  rows.release();
  return std::unique_ptr<Iterator>(wanted);
}

void setRegion(SubRegionRowIteratorInterface& rows, Size const& size,
               Offset const& offset) {
  // Row comes before column here, and the end is inclusive: an offset of y 10 with height 5 covers
  // rows 10 to 14.
  rows.setStart(offset.y, offset.x);
  rows.setEnd(offset.y + size.height - 1, offset.x + size.width - 1);
}

int scaledLength(int length, double factor) {
  double const scaled = length * factor;
  // Written as a negation so that NaN ends up here as well. A side never falls to 0: 1000 * 0.0004
  // is 0.4 and gives 1, while 333 * 0.5 is 166.5 and gives 166. Above the int range the conversion
  // would be undefined, hence the cap below.
  if (!(scaled >= 1)) return 1;
  return scaled < std::numeric_limits<int>::max() ? static_cast<int>(scaled)
                                                  : std::numeric_limits<int>::max();
}

/// The value that means "no data", for samples that are numbers. Among colours it is one
/// of them.
std::optional<double> missingValue(ReadImageFileFrameInterface& frame,
                                   DataModel const& model) {
  if (RgbModel::isRgb(model.dataModelType()) ||
      model.bitsPerPixel() <= DataModelAttributes::Bits8)
    return std::nullopt;
  std::unique_ptr<FormatCodecPropertyInterface> const property(
      frame.getProperty(FormatCodecPropertyInterface::VoidDataProperty));
  auto const* const missing = dynamic_cast<FormatCodecVoidDataProperty*>(property.get());
  if (!missing) return std::nullopt;
  short small = 0;
  int whole = 0;
  float single = 0;
  double value = 0;
  if (missing->getValue(small)) return small;
  if (missing->getValue(whole)) return whole;
  if (missing->getValue(single)) return single;
  return missing->getValue(value) ? std::optional(value) : std::nullopt;
}

Rows scaled(Rows input, Size const& target, Resample::FilterTypes filter, Ink ink,
            std::optional<double> const& missing) {
  // An overview needs both sides shrunk more than tenfold and still at least 20 pixels long: 30000
  // by 20000 down to 2000 by 1500 passes these tests, down to 3000 by 2000 doesn't, as 10 * 3000
  // isn't below 30000. The products are 64-bit because a target side can be as large as int
  // allows.
  Size const from = input->size();
  // Only those of the largest images are worth a coarser picture: nobody draws a
  // thumbnail again, and reading takes longer than mixing.
  bool const isOverview = isThinnedOut(*input->dataModel(), from) &&
                          10 * std::int64_t(target.width) < from.width &&
                          10 * std::int64_t(target.height) < from.height &&
                          target.width >= 20 && target.height >= 20;
  ImagePixel noData(input->dataModel()->pixelType());
  if (missing) noData.set(float(*missing));
  Rows output;
  // The second attempt below passes the same input, so it relies on filtered() leaving the rows in
  // place when no filter came of the first.
  if (filter != Resample::NearestNeighbor)
    output = filtered(input, [&](RowProviderInterface* rows) {
      return newResampleFilter(rows, target, filter, isOverview, true, false,
                               missing ? &noData : nullptr, ink);
    });
  // Pixels that can't be mixed can still be picked.
  if (!output)
    output = filtered(input, [&](RowProviderInterface* rows) {
      return newScaleFilter(rows, target, ink);
    });
  if (!output) fail("FileReadDescriptorImp::scaledRead", Exception::NoRows);
  return output;
}

constexpr int tileEdges[] = {64, 128, 256, 512, 1024};  // by DataModel::TileSize

}  // namespace

FileReadDescriptorImp::FileReadDescriptorImp() = default;

FileReadDescriptorImp::~FileReadDescriptorImp() = default;

void FileReadDescriptorImp::construct(FileSpecifier const& file,
                                      FindFileInterface* finder) {
  ImageFormatCodec const* codec = nullptr;
  if (!file.string().isZero())
    ORVISession::Session()->selectFormatCodec(firstFile(file), codec);
  if (!codec) fail("FileReadDescriptorImp::construct", Exception::NoCodec);
  construct(file, codec, finder);
}

void FileReadDescriptorImp::construct(FileSpecifier const& file,
                                      ImageFormatCodec const* codec,
                                      FindFileInterface* finder) {
  if (file.string().isZero())
    fail("FileReadDescriptorImp::construct", Exception::NoCodec);
  if (!codec) fail("FileReadDescriptorImp::construct", Exception::FileNotOpened);
  codec_ = codec;
  FindFileInterface* const sessionFinder = ORVISession::Session()->findFileInterface();
  if (!finder) finder = sessionFinder;
  // A null finder has just become the session's, so this is true only for another one that the
  // caller brought. openAnew() then tries a clone of the open file first, as the finder itself
  // isn't kept.
  hasOwnFinder_ = finder != sessionFinder;
  ResolvedFile const resolved = resolvedFile(file);
  // Taken before the file is opened: were it replaced in between, an identity taken afterwards
  // would match the new content, and isWrittenOver() would miss that older data is being read.
  FileIdentity const before = identityOf(resolved.file);
  readFile_ = openImage(*codec, resolved.file, finder);
  files_ = filesWith(before);
  if (!readFile_) fail("FileReadDescriptorImp::construct", Exception::FileNotOpened);
  // setFrame() starts with renew(), which does nothing while file_ is unset. Storing the name last
  // also means that a failed opening leaves nothing to reopen.
  if (!setFrame(resolved.frame)) {
    readFile_.reset();
    fail("FileReadDescriptorImp::construct", Exception::FrameNotOpened);
  }
  file_ = std::make_unique<FileSpecifier>(file);
}

void FileReadDescriptorImp::construct(DataStreamInterface* stream,
                                      ImageFormatCodec const* codec) {
  auto const* const streaming =
      dynamic_cast<ImageFormatCodecStreamingInterface const*>(codec);
  if (!streaming || !codec->isFormatFeature(ImageFormatCodec::DataStreams))
    fail("FileReadDescriptorImp::construct", Exception::FrameNotOpened);
  codec_ = codec;
  // file_ stays null for a stream, so once closed it can't be opened again; queries then get no
  // frame.
  isStream_ = true;
  readFile_.reset(streaming->openImage(stream));
  if (!setFrame(0)) {
    readFile_.reset();
    fail("FileReadDescriptorImp::construct", Exception::FrameNotOpened);
  }
}

void FileReadDescriptorImp::construct(FileReadDescriptorRep* other) {
  auto const* const source = dynamic_cast<FileReadDescriptorImp const*>(other);
  if (!source || source->isStream_)
    fail("FileReadDescriptor::FileReadDescriptor", Exception::NoDataModel);
  codec_ = source->codec_;
  hasOwnFinder_ = source->hasOwnFinder_;
  file_ = std::make_unique<FileSpecifier>(*source->file_);
  if (source->readFile_) {
    // The names can lead to other files by now, as can the session's finder when the
    // source was given another.
    try {
      FileIdentity const before = namedFile();
      readFile_ = openAgain(*source->readFile_);
      files_ = filesWith(before);
      // The clone counts only if the file identities are the same and its frame has the same
      // shape. setFrame() reads the shape afresh, so it has to run before the shapes are compared.
      if (files_ == source->files_ && setFrame(source->selectedFrame_) &&
          shape_ == source->shape_)
        return;
    } catch (ORVIException* thrown) {
      delete thrown;
    }
    close();
    // A failed clone is forgiven only when the content was replaced in place. The source's state
    // is then taken over below, and openAnew() holds the new content against that shape.
    if (!source->isWrittenOver())
      fail("FileReadDescriptorImp::construct", Exception::FrameNotOpened);
  }
  // There is nothing to open twice: the name leads to what is read.
  selectedFrame_ = source->selectedFrame_;
  dataModel_.reset(source->dataModel_->clone());
  shape_ = source->shape_;
  files_ = source->files_;
  if (source->readFile_) openAnew(source->readFile_);
}

FileIdentity FileReadDescriptorImp::namedFile() const {
  return identityOf(resolvedFile(*file_).file);
}

std::vector<FileIdentity> FileReadDescriptorImp::filesWith(
    FileIdentity const& named) const {
  std::vector<FileIdentity> files{named};
  // With a count of 0 or 1 the list is just the named file; with 3 it has 4 entries, that file and
  // then the three members. Lists are compared by position, so the order matters.
  int const count = readFile_ ? readFile_->numFilesInClosureSet() : 0;
  if (count == 1) return files;  // it is that one
  for (int i = 0; i < count; ++i)
    files.push_back(identityOf(readFile_->getClosureSetMember(i)));
  return files;
}

bool FileReadDescriptorImp::isWrittenOver() const {
  if (!readFile_ || !file_) return false;
  std::vector<FileIdentity> const now = filesWith(namedFile());
  // True for the same files, entry by entry, with other content. A name that now leads to a
  // different file, or a list of another length, gives false, and what is open stays in use.
  return now != files_ && std::ranges::equal(now, files_, &FileIdentity::isSameFile);
}

void FileReadDescriptorImp::renew() const {
  if (isWrittenOver()) openAnew(readFile_);
}

std::unique_ptr<ReadImageFileInterface> FileReadDescriptorImp::openAgain(
    ReadImageFileInterface const& opened) const {
  SideFileFinder beside;
  FindFileInterface* const finder = ORVISession::Session()->findFileInterface();
  return std::unique_ptr<ReadImageFileInterface>(
      codec_->cloneOpenImage(&opened, finder ? *finder : beside));
}

void FileReadDescriptorImp::openAnew(
    std::shared_ptr<ReadImageFileInterface const> opened) const {
  auto const opens = [this](auto const& openFile) {
    // The parameter is a share of its own, so the old file survives this close() and can still be
    // cloned.
    close();
    try {
      openFile();
      open();
    } catch (ORVIException* thrown) {
      delete thrown;
    }
    if (!frame_) close();
    return frame_ != nullptr;
  };
  // What a client's own finder found is known to the open file only.
  auto const withItsSideFiles = [&] {
    FileIdentity const before = namedFile();
    readFile_ = openAgain(*opened);
    files_ = filesWith(before);
  };
  // With a caller's own finder the clone goes first. Otherwise, or when that fails, the empty
  // function leaves readFile_ null, so that open() goes by name with the session's finder.
  if ((hasOwnFinder_ && opens(withItsSideFiles)) || opens([] {})) return;
  fail("FileReadDescriptorImp::open", Exception::FrameNotOpened);
}

FileReadDescriptorImp::Shape FileReadDescriptorImp::shapeOf(
    ReadImageFileFrameInterface& frame) {
  Shape shape{.bitsUsed = frame.bitsUsedPerPixel(),
              .model = frame.dataModel(),
              .bitsPerPixel = frame.bitsPerPixel(),
              .dataType = frame.dataType(),
              .orientation = frame.dataOrientation()};
  frame.dimensions(shape.rows, shape.columns);
  bool const isIndexed = shape.model == DataModelAttributes::TypeRgbPalette ||
                         shape.model == DataModelAttributes::TypeBitonal;
  // For other models, or without entries, the palette stays empty. An entry takes 3 bytes, so 256
  // of them need 768. As the palette is part of the shape, a file in which only these colours
  // changed no longer compares equal.
  if (int const count = isIndexed ? frame.numPaletteEntries() : 0; count > 0) {
    shape.palette.resize(3 * static_cast<std::size_t>(count));
    frame.getPaletteEntries(count, shape.palette.data());
  }
  return shape;
}

std::shared_ptr<ReadImageFileFrameInterface> FileReadDescriptorImp::newFrame(
    int index) const {
  // readFile_ must be set. The deleter below holds a share of it, so the file stays open for as
  // long as a row provider keeps the frame, even after close().
  std::unique_ptr<ReadImageFileFrameInterface> frame(readFile_->getFrame(index));
  if (!frame) return nullptr;
  // It must go before its file.
  return {frame.release(),
          [file = readFile_](ReadImageFileFrameInterface* unused) { delete unused; }};
}

void FileReadDescriptorImp::open() const {
  // Becomes true only when a closed file is opened by name and has the same identities as last
  // time. For a file that is already open, as after cloning in openAnew(), the whole shape has to
  // match.
  bool isUnchanged = false;
  if (!readFile_ && file_) {
    FileSpecifier const file = resolvedFile(*file_).file;
    FileIdentity const before = identityOf(file);
    readFile_ = openImage(*codec_, file, ORVISession::Session()->findFileInterface());
    std::vector<FileIdentity> const known = std::exchange(files_, filesWith(before));
    isUnchanged = files_ == known;
  }
  // No error is raised here, so callers have to test for a missing frame. When only the frame
  // can't be had, the file stays open and numFrames() can still answer.
  if (!readFile_ || frame_ || selectedFrame_ < 0) return;
  frame_ = newFrame(selectedFrame_);
  if (!frame_) return;
  Shape const shape = shapeOf(*frame_);
  // A side file that came or went can turn it: its place and its orientation go together.
  // On a map a fourth band can be another thing than an alpha; who has room for one has
  // room for the other.
  if (isUnchanged) {
    shape_.orientation = shape.orientation;
    shape_.bitsUsed = shape.bitsUsed;
  }
  if (shape == shape_) return;
  // It was saved over meanwhile, with pixels that its users have no room for.
  close();
  fail("FileReadDescriptorImp::open", Exception::FrameNotOpened);
}

void FileReadDescriptorImp::close() const {
  // The frame number, shape and identities are kept: open() needs them to bring back the same
  // frame and to judge whether it still fits.
  frame_.reset();
  readFile_.reset();
}

ReadImageFileFrameInterface* FileReadDescriptorImp::fileFrameInterface() const {
  if (!frame_) open();
  return frame_.get();
}

bool FileReadDescriptorImp::isStream() const { return isStream_; }

void FileReadDescriptorImp::getFileSpecifier(FileSpecifier& file) const {
  if (file_) file = *file_;
}

void FileReadDescriptorImp::getDataSize(Size& size) const {
  // Of all rows: with a depth, a volume would tell of one slice.
  size = Size();
  if (auto const* const frame = fileFrameInterface())
    frame->dimensions(size.height, size.width);
}

void FileReadDescriptorImp::getDataSize(int& rows, int& columns, int& depth) const {
  rows = columns = depth = 0;
  if (auto const* const frame = fileFrameInterface())
    frame->dimensions(rows, columns, depth);
}

Orientation FileReadDescriptorImp::dataOrientation() const {
  auto* const frame = fileFrameInterface();
  return frame ? frame->dataOrientation() : OrientationTopDown;
}

void FileReadDescriptorImp::getOrientedSize(Size& size) const {
  getDataSize(size);
  // Relies on the enumerators from OrientationTransposed upwards being those that exchange rows
  // and columns: 4000 by 3000 as stored becomes 3000 by 4000.
  if (dataOrientation() >= OrientationTransposed) std::swap(size.width, size.height);
}

DataModel const* FileReadDescriptorImp::dataModel() const { return dataModel_.get(); }

ImageFormatCodec const* FileReadDescriptorImp::formatCodec() const { return codec_; }

int FileReadDescriptorImp::numFrames() const {
  if (!frame_) open();
  return readFile_ ? readFile_->numFrames() : 0;
}

int FileReadDescriptorImp::selectedFrame() const { return selectedFrame_; }

bool FileReadDescriptorImp::setFrame(int index) {
  renew();
  if (!frame_ && selectedFrame_ >= 0) open();
  if (!readFile_ || index < 0 || index >= readFile_->numFrames()) return false;
  if (index == selectedFrame_) return frame_ != nullptr;
  // Until the new frame has passed its checks the old one stays selected, so a false return
  // doesn't change the selection.
  std::shared_ptr<ReadImageFileFrameInterface> frame = newFrame(index);
  if (!frame || !isPossibleSize(*frame)) return false;
  // Before anything is replaced: it may throw.
  std::unique_ptr<DataModel> dataModel = frameDataModel(*frame);
  shape_ = shapeOf(*frame);
  frame_ = std::move(frame);
  dataModel_ = std::move(dataModel);
  selectedFrame_ = index;
  return true;
}

FileReadDescriptor::MethodType FileReadDescriptorImp::loadMethod() const {
  auto* const frame = fileFrameInterface();
  if (!frame) return FileReadDescriptor::SequentialRows;
  if (isStream_) return FileReadDescriptor::Stream;
  if (dynamic_cast<SubSamplingInterface*>(frame))
    return FileReadDescriptor::SubSampledRows;
  if (dynamic_cast<DirectTileReadInterface*>(frame))
    return FileReadDescriptor::DirectTiles;
  return FileReadDescriptor::SequentialRows;
}

bool FileReadDescriptorImp::isSupportedAccessMethod(
    FileReadDescriptor::MethodType method) {
  auto const* const frame = fileFrameInterface();
  if (!frame) return false;
  switch (method) {
    case FileReadDescriptor::SequentialRows:
      return true;
    case FileReadDescriptor::DirectTiles:
      return frame->isSupportedAccessMethod(ReadImageFileFrameInterface::DirectTiles);
    case FileReadDescriptor::SubSampledRows:
      return frame->isSupportedAccessMethod(ReadImageFileFrameInterface::SubSampledRows);
    case FileReadDescriptor::SubRegionRows:
      return frame->isSupportedAccessMethod(ReadImageFileFrameInterface::SubRegionRows);
    case FileReadDescriptor::Associations:
      return codec_->isSupportedProperty(
          FormatCodecPropertyInterface::AssociationProperty, nullptr);
    default:
      return false;
  }
}

bool FileReadDescriptorImp::getTileSize(DataModel::TileSize wanted,
                                        DataModel::TileSize& available) {
  auto* const tiles = dynamic_cast<DirectTileReadInterface*>(fileFrameInterface());
  if (!tiles || wanted < DataModel::Tile64 || wanted > DataModel::Tile1024) return false;
  // The answer can be another edge than the wanted one: if 256 is asked for and 512 comes back,
  // available becomes Tile512. An edge that isn't in the table, such as 240, gives false and
  // leaves available untouched.
  int const edge = tiles->getTileSize(tileEdges[wanted]);
  for (int i = DataModel::Tile64; i <= DataModel::Tile1024; ++i) {
    if (tileEdges[i] != edge) continue;
    available = static_cast<DataModel::TileSize>(i);
    return true;
  }
  return false;
}

bool FileReadDescriptorImp::getAvailableResolution(Size const& full, Size const& wanted,
                                                   Size& nearest, Size& toRead) {
  auto* const frame = dynamic_cast<SubSamplingInterface*>(fileFrameInterface());
  return frame && frame->getAvailableResolution(full, wanted, nearest, toRead);
}

ReadImageFileFrameInterface* FileReadDescriptorImp::describedFrame() const {
  // Copies, not references: they keep the old file and frame open while renew() closes the
  // members, and are put back if it throws, so that properties of the old content can still be
  // had.
  auto const old = std::tuple(readFile_, frame_, files_, shape_);
  try {
    renew();
  } catch (ORVIException* thrown) {
    delete thrown;  // who reads the pixels is told
    std::tie(readFile_, frame_, files_, shape_) = old;
  }
  return fileFrameInterface();
}

FormatCodecPropertySetIterator* FileReadDescriptorImp::newPropertySetIterator() const {
  auto* const frame = describedFrame();
  return frame ? frame->newPropertySetIterator() : nullptr;
}

FormatCodecPropertyInterface* FileReadDescriptorImp::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) const {
  auto* const frame = describedFrame();
  return frame ? frame->getProperty(identifier) : nullptr;
}

FormatCodecPropertyInterface* FileReadDescriptorImp::getProperty(
    StringBuffer name) const {
  auto* const frame = describedFrame();
  return frame ? frame->getProperty(name) : nullptr;
}

RowProviderInterface* FileReadDescriptorImp::read() {
  renew();
  auto* const frame = fileFrameInterface();
  if (!frame) return nullptr;
  auto rows = rowsOf<RowIteratorInterface>(frame, "FileReadDescriptorImp::read");
  return new ReadRowProviderImp(rows.release(), dataModel_.get(), frame_);
}

RowProviderInterface* FileReadDescriptorImp::read(Size const& size,
                                                  Offset const& offset) {
  // Takes the open frame without renew(), which read() and scaledRead() call first. A missing
  // frame throws NoRows here, whereas those two return null.
  auto rows = rowsOf<SubRegionRowIteratorInterface>(fileFrameInterface(),
                                                    "FileReadDescriptorImp::read");
  setRegion(*rows, size, offset);
  return new ReadRowProviderImp(rows.release(), dataModel_.get(), frame_);
}

RowProviderInterface* FileReadDescriptorImp::read(Size const& size, Offset const& offset,
                                                  Size const& scaledSize) {
  auto rows = rowsOf<SubSamplingRowIteratorInterface>(fileFrameInterface(),
                                                      "FileReadDescriptorImp::read");
  // The region counts in pixels of the full frame, not of the scaled result: scaledRead() passes
  // the full size along with the smaller one.
  rows->setScaledSize(scaledSize);
  setRegion(*rows, size, offset);
  return new ReadRowProviderImp(rows.release(), dataModel_.get(), frame_);
}

RowProviderInterface* FileReadDescriptorImp::scaledRead(double const& factor,
                                                        Resample::FilterTypes filter) {
  renew();
  // Fetched after renew(), which can replace the frame and would leave an earlier pointer
  // dangling.
  auto* const frame = fileFrameInterface();
  if (!frame) return nullptr;
  Size full;
  getDataSize(full);
  Size const target(scaledLength(full.width, factor), scaledLength(full.height, factor));
  constexpr char const* caller = "FileReadDescriptorImp::scaledRead";
  auto const wholeFrame = [&]() -> Rows {
    if (isSupportedAccessMethod(FileReadDescriptor::SubRegionRows))
      return std::make_unique<SkippingRowProvider>(
          rowsOf<SubRegionRowIteratorInterface>(frame, caller).release(),
          dataModel_.get(), frame_);
    return std::make_unique<ReadRowProviderImp>(
        rowsOf<RowIteratorInterface>(frame, caller).release(), dataModel_.get(), frame_);
  };
  Size nearest;
  Size toRead;
  Rows rows;
  // If the codec can deliver the target itself, it is read at that size. Otherwise it is asked for
  // toRead, and the step below scales the rest of the way.
  if (getAvailableResolution(full, target, nearest, toRead))
    rows.reset(read(full, Offset(0, 0), nearest == target ? target : toRead));
  else
    rows = wholeFrame();
  if (rows->size() != target) {
    // A stream can't be read twice.
    Ink const ink = hasInk(*dataModel_, full, target) && !isStream_ ? inkOf(*wholeFrame())
                                                                    : Ink::Dark;
    // Found before rows is moved from: within the call below, the move could come before the data
    // model is read.
    auto const missing = missingValue(*frame, *rows->dataModel());
    rows = scaled(std::move(rows), target, filter, ink, missing);
  }
  // Turned last, since target counts in stored rows and columns: a transposed frame of 4000 by
  // 3000 at factor 0.5 is scaled to 2000 by 1500 and then turned to 1500 by 2000.
  Orientation const orientation = frame->dataOrientation();
  if (orientation != OrientationTopDown)
    rows = filtered(rows, [&](RowProviderInterface* input) {
      return new ReorientFilter(input, orientation);
    });
  return rows.release();
}

int FileReadDescriptorImp::numClosureSetFiles() const {
  if (!frame_) open();
  return readFile_ ? readFile_->numFilesInClosureSet() : 0;
}

FileSpecifier FileReadDescriptorImp::getClosureSetFilename(int index) const {
  // The index is passed on as it is; valid ones run from 0 to below numClosureSetFiles(), as in
  // filesWith(). Without an open file the result is a default FileSpecifier.
  if (!frame_) open();
  return readFile_ ? readFile_->getClosureSetMember(index) : FileSpecifier();
}

}  // namespace Orvi
