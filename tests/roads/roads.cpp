// Reads image files in the ways that hosts do, and compares each with the plain rows of
// one descriptor: roads FILE... prints a line for each way that differs, and then ends in
// failure; also when the library reads none of a file's frames.
//
// A new check is a function like `copied`, and a line in the table `roads`.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <numbers>
#include <span>
#include <string>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ImageFormatCodecStreamingInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbPaletteModel.h"
#include "core/paging/DelayLoadPageSystem.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/session/ORVISession.h"
#include "core/transform/ResampleFilter.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/NITF/NITFCorrelation.h"

namespace {

using namespace Orvi;
namespace fs = std::filesystem;

constexpr int mostFrames = 4;        // of a file: animations have hundreds
constexpr int mostPixels = 1 << 26;  // of a frame: it is held several times
constexpr int mostSeconds = 20;      // of a check

/// Holds the sample and what the checks make.
fs::path const work = fs::temp_directory_path() / ("roads" + std::to_string(getpid()));

// ---- Pixels

/// Pixels without the padding of their rows. A bit takes a byte.
struct Picture {
  Picture(Size size, DataModel const& model)
      : size(size),
        model(model.clone()),
        pixelBytes(std::max(1, DataModel::bitsPerPixel(model.bitsPerPixel()) / 8)) {}

  void append(unsigned char const* row) {
    if (model->bitsPerPixel() != DataModel::Bits1)
      bytes.insert(bytes.end(), row, row + size.width * pixelBytes);
    else
      for (int x = 0; x < size.width; ++x) bytes.push_back(row[x / 8] >> (7 - x % 8) & 1);
  }
  unsigned char const* at(int x, int y) const {
    return &bytes[(std::size_t{1} * y * size.width + x) * pixelBytes];
  }

  Size size;
  std::shared_ptr<DataModel const> model;
  int pixelBytes;
  std::vector<unsigned char> bytes;
};

/// Rows that are pulled one by one into a picture.
class Reading {
 public:
  explicit Reading(RowProviderInterface* rows)
      : rows_(rows),
        row_(rows->bytesPerRow()),
        picture_(rows->size(), *rows->dataModel()) {}
  bool next() {
    if (rows_->rowsRemaining() < 1) return false;
    rows_->getNextRow(row_);
    picture_.append(row_.dataPtr());
    return true;
  }
  Picture const& rest() {
    while (next()) continue;
    return picture_;
  }

 private:
  std::unique_ptr<RowProviderInterface> rows_;
  DataBuffer row_;
  Picture picture_;
};

Picture all(RowProviderInterface* rows) { return Reading(rows).rest(); }

/// A region as it is delivered in an orientation.
Picture part(Picture const& whole, Size size, Offset offset,
             int orientation = OrientationTopDown) {
  bool const isTurned = orientation >= OrientationTransposed;
  Picture result(isTurned ? Size(size.height, size.width) : size, *whole.model);
  for (int row = 0; row < result.size.height; ++row)
    for (int column = 0; column < result.size.width; ++column) {
      int x = isTurned ? row : column, y = isTurned ? column : row;
      if (orientation & OrientationMirrored) x = size.width - 1 - x;
      if (orientation & OrientationUpsideDown) y = size.height - 1 - y;
      auto const* const pixel = whole.at(offset.x + x, offset.y + y);
      result.bytes.insert(result.bytes.end(), pixel, pixel + whole.pixelBytes);
    }
  return result;
}

/// A picture that is stored in an orientation.
Picture upright(Picture const& stored, int orientation) {
  if (orientation == OrientationTurnedLeft || orientation == OrientationTurnedRight)
    orientation ^=
        OrientationTurnedLeft ^ OrientationTurnedRight;  // each undoes the other
  return part(stored, stored.size, {}, orientation);
}

std::string text(Size size) {
  return std::to_string(size.width) + " x " + std::to_string(size.height);
}

/// What the pixels of a palette, of grey and of one bit look like: models that differ in
/// it can be equal.
std::vector<unsigned int> colorsOf(DataModel const& model) {
  std::vector<unsigned int> colors;
  if (auto const* const bits = dynamic_cast<BitonalModel const*>(&model))
    colors = {bits->colorOfBit(0), bits->colorOfBit(1)};
  if (auto const* const gray = dynamic_cast<RgbGrayModel const*>(&model))
    for (int i = 0; i < 256; ++i) colors.push_back(gray->alpha(i));
  if (auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&model))
    for (int i = 0; i < palette->numEntries(); ++i) {
      RgbColor color;
      palette->getEntries(i, 1, &color);
      colors.push_back(color.withAlpha(palette->alpha(i)));
    }
  return colors;
}

/// What differs, or nothing.
std::string difference(Picture const& got, Picture const& wanted) {
  if (got.size != wanted.size)
    return text(got.size) + " pixels, not " + text(wanted.size);
  if (*got.model != *wanted.model) return "another pixel model";
  if (colorsOf(*got.model) != colorsOf(*wanted.model)) return "other colours";
  for (int y = 0; y < got.size.height; ++y)
    for (int x = 0; x < got.size.width; ++x)
      if (std::memcmp(got.at(x, y), wanted.at(x, y), got.pixelBytes) != 0)
        return "another pixel in column " + std::to_string(x) + ", row " +
               std::to_string(y);
  return "";
}

// ---- Properties, and places on the map

Size sizeOf(FileReadDescriptor const& file) {
  Size size;
  file.getOrientedSize(size);
  return size;
}

/// The ground that an image covers.
struct Ground {
  Ground(FormatCodecCorrelation const& place, Size size) : size(size) {
    Vector2d pixel, scale;
    place.getInsertionPoint(corner);
    place.getResolution(pixel);
    place.getScale(scale);
    place.getRotation(turn);
    width = pixel.x * scale.x * size.width;
    height = pixel.y * scale.y * size.height;
    FormatCodecCorrelation::Units units;
    place.getResolutionUnits(units);
    if (units != FormatCodecCorrelation::ArcSeconds) return;
    // Only elevation models hold them.
    for (double* const seconds : {&corner.x, &corner.y, &width, &height})
      *seconds /= 3600;
  }
  bool isNear(Ground const& other) const {
    double const hundredth = std::abs(width / size.width) / 100;
    double const angle = std::remainder(turn - other.turn, 2 * std::numbers::pi);
    double const distances[] = {corner.x - other.corner.x, corner.y - other.corner.y,
                                width - other.width, height - other.height,
                                angle * std::max(width, height)};
    return std::ranges::all_of(distances,
                               [&](double d) { return std::abs(d) <= hundredth; });
  }
  std::string text() const {
    char line[160];
    std::snprintf(line, sizeof line, "%.9g x %.9g at %.9g, %.9g, turned by %.6g", width,
                  height, corner.x, corner.y, turn);
    return line;
  }

  Size size;
  Point3d corner;  // lower left
  double width, height, turn;
};

/// Null without a place. The corner that NITF files tell is none: its pixels have no
/// size.
std::unique_ptr<FormatCodecCorrelation> placeOf(FileReadDescriptor const& file) {
  std::unique_ptr<FormatCodecPropertySetIterator> const list(
      file.newPropertySetIterator());
  for (; list && !list->endOfList(); list->step()) {
    auto const* const place =
        dynamic_cast<FormatCodecCorrelation const*>(list->openProperty());
    if (place && place->isValid() && !dynamic_cast<NITFCorrelation const*>(place))
      return std::unique_ptr<FormatCodecCorrelation>(
          static_cast<FormatCodecCorrelation*>(place->clone()));
  }
  return nullptr;
}

/// The names of all properties, with the value of places and densities.
std::vector<std::string> propertiesOf(FileReadDescriptor const& file) {
  std::vector<std::string> texts;
  std::unique_ptr<FormatCodecPropertySetIterator> const list(
      file.newPropertySetIterator());
  for (; list && !list->endOfList(); list->step()) {
    auto const* const property = list->openProperty();
    std::string value;
    if (auto const* const place = dynamic_cast<FormatCodecCorrelation const*>(property))
      value = place->isValid() ? ": " + Ground(*place, sizeOf(file)).text() : ": none";
    if (auto const* const density = dynamic_cast<FormatCodecDensity const*>(property)) {
      double x = 0, y = 0;
      density->getValues(x, y);
      value = ": " + std::to_string(x) + " x " + std::to_string(y);
    }
    texts.push_back(property->getName().toUtf8() + value);
  }
  return texts;
}

// ---- Checks. Each answers what differs, or nothing.

/// A frame, alone in a folder or beside files that tell its place, and its plain rows.
struct Sample {
  std::string path;
  int frame;
  Picture stored, upright;
  bool hasSideFiles;
};

/// Answered by a check that doesn't concern the frame.
constexpr char const* notHere = "-";

/// The first frames, up to one that can't be read.
std::vector<Sample> framesOf(std::string const& path) {
  std::vector<Sample> frames;
  try {
    FileReadDescriptor file(FileSpecifier::forPath(path));
    for (int i = 0; i < std::min(file.numFrames(), mostFrames); ++i) {
      if (!file.setFrame(i)) continue;
      Size const size = sizeOf(file);
      if (1LL * size.width * size.height > mostPixels) continue;
      Picture const stored = all(file.read());
      frames.push_back({path, i, stored, upright(stored, file.dataOrientation()), false});
    }
  } catch (ORVIException* thrown) {
    delete thrown;
  }
  return frames;
}

std::unique_ptr<FileReadDescriptor> open(Sample const& sample) {
  auto file = std::make_unique<FileReadDescriptor>(FileSpecifier::forPath(sample.path));
  file->setFrame(sample.frame);
  return file;
}

std::string compare(FileReadDescriptor& file, Sample const& sample) {
  auto got = propertiesOf(file), wanted = propertiesOf(*open(sample));
  std::size_t const count = std::max(got.size(), wanted.size());
  got.resize(count);
  wanted.resize(count);
  for (std::size_t i = 0; i < count; ++i)
    if (got[i] != wanted[i])
      return "property \"" + got[i] + "\", not \"" + wanted[i] + '"';
  return difference(all(file.read()), sample.stored);
}

std::string placeFound(Sample const& sample) {
  if (!sample.hasSideFiles) return notHere;
  return placeOf(*open(sample)) ? "" : "there is none";
}

std::string copied(Sample const& sample) {
  FileReadDescriptor copy(*open(sample));
  return compare(copy, sample);
}

std::string reopened(Sample const& sample) {
  auto const file = open(sample);
  file->close();
  return compare(*file, sample);
}

std::string keptByImage(Sample const& sample) {
  Image const image(*open(sample), DataModel::TileAutomatic);
  auto* const kept = Internal::getRep(&image)->fileReadDescriptor();
  return kept ? compare(*kept, sample) : "there is none";
}

std::string stream(Sample const& sample) {
  auto const* const codec = open(sample)->formatCodec();
  if (!codec->isFormatFeature(ImageFormatCodec::DataStreams) ||
      !dynamic_cast<ImageFormatCodecStreamingInterface const*>(codec))
    return notHere;
  FormatStreamIo bytes(FileSpecifier::forPath(sample.path));
  FileReadDescriptor file(&bytes, codec);
  file.setFrame(sample.frame);
  return difference(all(file.read()), sample.stored);
}

RowProviderInterface* rowsOf(Image const& image) {
  ImageRep const& pixels = *Internal::getRep(&image);
  return pixels.read(pixels.size(), {});
}

FileReadDescriptorImp& implementation(FileReadDescriptor const& file) {
  return dynamic_cast<FileReadDescriptorImp&>(*Internal::getRep(&file));
}

/// Those of the file itself, which are loaded one by one, else the smallest there are.
DataModel::TileSize smallTiles(FileReadDescriptor const& file) {
  DataModel const& model = *file.dataModel();
  DataModel::TileSize size = DataModel::Tile64;
  implementation(file).getTileSize(size, size);
  while (!model.isCompatibleTileSize(size))
    size = size < DataModel::Tile1024 ? DataModel::TileSize(size + 1) : DataModel::Tile64;
  return size;
}

std::string image(Sample const& sample, DataModel::TileSize tileSize) {
  return difference(all(rowsOf(Image(*open(sample), tileSize))), sample.upright);
}

std::string imageAtOnce(Sample const& sample) {
  auto& session = *ORVISession::Session();
  session.setDelayLoadBehavior(ORVISettingsInterface::NeverDelayLoad);
  session.disableDirectLoad(true);
  std::string const what = image(sample, DataModel::TileAutomatic);
  session.setDelayLoadBehavior(ORVISettingsInterface::DelayLoadLargeImages);
  session.disableDirectLoad(false);
  return what;
}

std::string imageAsUsual(Sample const& sample) {
  return image(sample, DataModel::TileAutomatic);
}

std::string imageOfSmallTiles(Sample const& sample) {
  return image(sample, smallTiles(*open(sample)));
}

/// Only images of a million pixels are loaded on demand. This takes the tiles of smaller
/// ones from where those get theirs.
std::string tilesOnDemand(Sample const& sample) {
  auto const file = open(sample);
  if (!implementation(*file).isSupportedAccessMethod(FileReadDescriptor::SubRegionRows))
    return notHere;
  Size const size = sample.stored.size;
  DataModel const& model = *sample.stored.model;
  DataModel::TileSize const tileSize = smallTiles(*file);
  int edge = 0;
  DataModel::tileSize(tileSize, edge, edge);
  int const rowBytes = DataModel::bytesPerRow(edge, model.bitsPerPixel());
  auto& pager = *ORVISession::Session()->delayLoadPagingSystem();
  long long const group =
      pager.getGroupId(file.get(), tileSize, size, model.bitsPerPixel(), false);
  std::vector<unsigned char> tile(edge * rowBytes);
  for (Offset at; at.y < size.height; at.y += edge)
    for (at.x = 0; at.x < size.width; at.x += edge) {
      pager.getBlock(group, pager.newBlock(group, at.y / edge, at.x / edge), tile.data());
      Picture got(Size(edge, edge), model);
      for (int y = 0; y < edge; ++y) got.append(&tile[y * rowBytes]);
      Size const used(std::min(edge, size.width - at.x),
                      std::min(edge, size.height - at.y));
      std::string const what =
          difference(part(got, used, {}), part(sample.stored, used, at));
      if (!what.empty())
        return "tile at " + std::to_string(at.x) + ", " + std::to_string(at.y) + ": " +
               what;
    }
  return "";
}

std::string imageOfRows(Sample const& sample) {
  auto const file = open(sample);
  Image const image(file->read(), file->dataOrientation(), DataModel::TileAutomatic);
  return difference(all(rowsOf(image)), sample.upright);
}

/// Hosts close an image's file to write over it.
std::string imageOfClosedFile(Sample const& sample) {
  fs::path const path = sample.path, folder = work / "closed";
  fs::remove_all(folder);
  fs::copy(path.parent_path(), folder);
  Sample closed = sample;
  closed.path = folder / path.filename();
  auto const file = open(closed);
  Image image(*file, smallTiles(*file));
  Image const copy(image);
  ORVISession::Session()->closeImageFile(image);
  for (auto const& entry : fs::directory_iterator(folder))
    fs::resize_file(entry.path(), 0);
  std::string const what = difference(all(rowsOf(image)), sample.upright);
  return what.empty() ? difference(all(rowsOf(copy)), sample.upright) : what;
}

/// In the middle.
struct Region {
  explicit Region(Size whole)
      : size((whole.width + 1) / 2, (whole.height + 2) / 3),
        offset(whole.width / 4, whole.height / 4) {}
  Size size;
  Offset offset;
};

std::string regionOfFile(Sample const& sample) {
  auto const file = open(sample);
  auto& frame = implementation(*file);
  if (!frame.isSupportedAccessMethod(FileReadDescriptor::SubRegionRows)) return notHere;
  Region const region(sample.stored.size);
  return difference(all(frame.read(region.size, region.offset)),
                    part(sample.stored, region.size, region.offset));
}

std::string turnedRegions(Sample const& sample) {
  auto const file = open(sample);
  Image const image(*file, smallTiles(*file));
  Region const region(sample.upright.size);
  for (int i = OrientationTopDown; i <= OrientationTransverse; ++i) {
    std::string const what =
        difference(all(Internal::getRep(&image)->read(region.size, region.offset, i)),
                   part(sample.upright, region.size, region.offset, i));
    if (!what.empty()) return "orientation " + std::to_string(i) + ": " + what;
  }
  return "";
}

std::string context(Sample const& sample) {
  auto const file = open(sample);
  Image image(*file, smallTiles(*file));
  std::unique_ptr<ImageContext> const context(
      image.createContext(ImageContext::ReadOnly, 8));
  Picture got(sample.upright.size, *sample.upright.model);
  std::vector<unsigned char> row(got.size.width * got.pixelBytes);
  for (int y = 0; y < got.size.height; ++y) {
    context->getRow(y, 0, got.size.width, row.data());
    got.append(row.data());
  }
  return difference(got, sample.upright);
}

/// Some files are decoded at a lower resolution: such pixels are others.
bool isSubSampled(FileReadDescriptor const& file) {
  return file.loadMethod() == FileReadDescriptor::SubSampledRows;
}

/// What an image or a file finds out by itself.
Ink inkIn(RowProviderInterface* given) {
  std::unique_ptr<RowProviderInterface> const rows(given);
  return inkOf(*rows);
}

std::string reduced(Sample const& sample) {
  auto const file = open(sample);
  if (isSubSampled(*file)) return notHere;
  Picture const got = all(file->scaledRead(0.4, Resample::NearestNeighbor));
  Size target = got.size;
  if (file->dataOrientation() >= OrientationTransposed)
    std::swap(target.width, target.height);
  Ink const ink = inkIn(file->read());
  return difference(got, upright(all(newScaleFilter(file->read(), target, ink)),
                                 file->dataOrientation()));
}

std::string reducedImage(Sample const& sample) {
  auto const file = open(sample);
  if (isSubSampled(*file)) return notHere;
  Image const image(*file, DataModel::TileAutomatic);
  Size const size = sample.upright.size, target(size.width / 3 + 1, size.height / 4 + 1);
  return difference(all(newScaleFilter(&image, target)),
                    all(newScaleFilter(rowsOf(image), target, inkIn(rowsOf(image)))));
}

std::string framesInTurns(Sample const& sample) {
  for (Sample const& other : framesOf(sample.path)) {
    if (other.frame == sample.frame) continue;
    auto const file = open(sample);
    Reading first(file->read());
    file->setFrame(other.frame);
    Reading second(file->read());
    for (bool isLeft = true; isLeft;) {
      isLeft = first.next();
      isLeft |= second.next();
    }
    std::string const what = difference(first.rest(), sample.stored);
    return what.empty() ? difference(second.rest(), other.stored) : what;
  }
  return notHere;
}

std::string rowsAfterClose(Sample const& sample) {
  auto const file = open(sample);
  Reading rows(file->read());
  rows.next();
  file->close();
  return difference(rows.rest(), sample.stored);
}

std::string rowsAfterDescriptor(Sample const& sample) {
  auto file = open(sample);
  Reading rows(file->read());
  rows.next();
  file.reset();
  return difference(rows.rest(), sample.stored);
}

std::map<fs::path, std::string> filesIn(fs::path const& folder) {
  std::map<fs::path, std::string> files;
  for (auto const& entry : fs::directory_iterator(folder)) {
    std::ifstream file(entry.path(), std::ios::binary);
    files[entry.path()].assign(std::istreambuf_iterator<char>(file), {});
  }
  return files;
}

/// How an image is told its place: as its file has it, or moved after that, also by what
/// the new frame says of its own.
enum class Placed { LikeTheSource, Elsewhere, FurtherOn };

/// By some pixels, whatever the units.
void moveOn(FormatCodecCorrelation& place) {
  Point3d corner;
  Vector2d pixel, scale;
  place.getInsertionPoint(corner);
  place.getResolution(pixel);
  place.getScale(scale);
  place.setInsertionPoint(
      {corner.x + 50 * pixel.x * scale.x, corner.y + 70 * pixel.y * scale.y, corner.z});
}

/// Writes the image with the properties of its file, and answers how the copy's place
/// differs.
std::string copyPlace(Image const& image, FileReadDescriptor const& source,
                      ImageFormatCodec const& codec, fs::path const& path,
                      Placed placed) {
  DataModel const& model = *source.dataModel();
  Size const size = sizeOf(source);
  auto place = placeOf(source);
  FileWriteDescriptor target(&codec);
  target.setFileSpecifier(FileSpecifier::forPath(path.string()));
  target.createImageFrame(model, size);
  bool const isRefused = !target.setProperty(place.get());
  target.createImageFrame(model, size);
  target.setProperties(&source);
  if (placed == Placed::Elsewhere) {
    place = std::make_unique<FormatCodecCorrelation>();
    place->setInsertionPoint({12.0, 34.0, 0.0});
    place->setResolution({2, 3});
    if (!target.setProperty(place.get())) return "can't be moved";
  } else if (placed == Placed::FurtherOn) {
    std::unique_ptr<FormatCodecPropertyInterface> const property(
        target.getProperty(FormatCodecPropertyInterface::CorrelationProperty));
    auto* const own = dynamic_cast<FormatCodecCorrelation*>(property.get());
    if (!own) return "says nothing of its place";
    moveOn(*own);
    if (!target.setProperty(own)) return "can't be moved on";
    moveOn(*place);
  }
  try {
    if (target.writeImageFrame(rowsOf(image)) < 1) return "isn't written";
  } catch (ORVIException* thrown) {
    delete thrown;  // a palette too short for PCX, or a DEM that would have no datum
    return "";
  }
  target.closeFile();

  FileReadDescriptor const copy(FileSpecifier::forPath(path.string()));
  auto const placeThere = placeOf(copy);
  if (!placeThere) return isRefused ? "" : "has no place";
  Ground const got(*placeThere, sizeOf(copy)), wanted(*place, size);
  return got.isNear(wanted) ? "" : "covers " + got.text() + ", not " + wanted.text();
}

/// In all formats that take the pixels, beside the source.
std::string placesIn(Sample const& sample, std::vector<fs::path> const& stems,
                     Placed placed) {
  auto const source = open(sample);
  if (!placeOf(*source)) return notHere;
  Image const image(*source, DataModel::TileAutomatic);
  fs::path const folder = fs::path(sample.path).parent_path();
  auto const before = filesIn(folder);
  ImageFormatCodec const** codecs = nullptr;
  int numCodecs = 0;
  FileWriteDescriptor::getCompatibleFormatCodecs(source->dataModel(), sizeOf(*source),
                                                 codecs, numCodecs);
  std::unique_ptr<ImageFormatCodec const*[]> const owner(codecs);

  std::string first;
  int wrong = 0, all = 0;
  for (int i = 0; i < numCodecs; ++i) {
    if (codecs[i]->isExtensionMatch("dds")) continue;  // holds no place
    // Of several places a DEM keeps the first.
    if (codecs[i]->isExtensionMatch("dem") && placed == Placed::Elsewhere) continue;
    StringBuffer extension;
    codecs[i]->getExtensionText(0, extension);
    for (fs::path const& stem : stems) {
      std::string const name = stem.string() + "." + extension.toUtf8();
      if (before.contains(folder / name)) continue;
      std::string what = copyPlace(image, *source, *codecs[i], folder / name, placed);
      for (auto const& [file, bytes] : filesIn(folder))
        if (!before.contains(file))
          fs::remove(file);
        else if (before.at(file) != bytes)
          what = "changes " + file.filename().string();
      ++all;
      if (!what.empty() && ++wrong == 1) first = name + " " + what;
    }
  }
  if (wrong > 1)
    first += " (" + std::to_string(wrong) + " of " + std::to_string(all) + ")";
  return first;
}

/// Under the name of the source and another.
std::string placesOfCopies(Sample const& sample) {
  return placesIn(sample, {fs::path(sample.path).stem(), "copy"}, Placed::LikeTheSource);
}

std::string placesOfMovedCopies(Sample const& sample) {
  return placesIn(sample, {"copy"}, Placed::Elsewhere);
}

std::string placesOfCopiesMovedOn(Sample const& sample) {
  return placesIn(sample, {"copy"}, Placed::FurtherOn);
}

struct Road {
  char const* name;
  std::string (*check)(Sample const&);
  bool concernsPlaces;  // and is tried beside side files, too
};

constexpr Road roads[] = {
    {"place", placeFound, true},
    {"copy of the descriptor", copied, true},
    {"descriptor opened again", reopened, true},
    {"descriptor of an image", keptByImage, true},
    {"stream", stream, false},
    {"image loaded at once", imageAtOnce, false},
    {"image", imageAsUsual, false},
    {"image of small tiles", imageOfSmallTiles, false},
    {"tiles loaded on demand", tilesOnDemand, false},
    {"image of the rows", imageOfRows, false},
    {"image of a closed file", imageOfClosedFile, false},
    {"region of the file", regionOfFile, false},
    {"turned regions of an image", turnedRegions, false},
    {"context of an image", context, false},
    {"reduced read", reduced, false},
    {"reduced image", reducedImage, false},
    {"two frames read in turns", framesInTurns, false},
    {"rows after close()", rowsAfterClose, false},
    {"rows after their descriptor", rowsAfterDescriptor, false},
    {"places of copies", placesOfCopies, true},
    {"places of moved copies", placesOfMovedCopies, true},
    {"places of copies moved on", placesOfCopiesMovedOn, true},
};

// ---- Side files

template <typename SideFile>
void write(Sample const& sample, double turn) {
  Picture const& picture = sample.upright;
  SideFile file(FileSpecifier::forPath(sample.path));
  file.setInsertionPoint({1000.0, 5000.0, 0.0});
  file.setResolution({2, 2});
  file.setScale({1.5, 1.5});
  file.setRotation(turn);
  file.setImageDimensions(picture.size.height, picture.size.width);
  file.setImageBitsPerPixel(DataModel::bitsPerPixel(picture.model->bitsPerPixel()));
  file.writeCorrelation();
}

void writeNone(Sample const&) {}

void writeWorld(Sample const& sample) {
  write<FormatCodecWorldCorrelation>(sample, 0.25);
}

void writeResource(Sample const& sample) {
  write<FormatCodecResourceCorrelation>(sample, 0);
}

void writeTab(Sample const& sample) {
  std::ofstream(fs::path(sample.path).replace_extension("tab"))
      << "!table\n!version 300\nDefinition Table\n  Type \"RASTER\"\n"
         "  (2000,7000) (0,0) Label \"1\",\n  (2250,6600) (100,100) Label \"2\"\n";
}

void writeWorldAndTab(Sample const& sample) {
  writeWorld(sample);
  writeTab(sample);
}

struct Side {
  char const* name;
  void (*write)(Sample const&);
};

constexpr Side sides[] = {
    {"", writeNone},
    {" beside a world file", writeWorld},
    {" beside a .tab", writeTab},
    {" beside a world file and a .tab", writeWorldAndTab},
    {" beside a .res", writeResource},
};

bool looksForSideFiles(ImageFormatCodec const& codec) {
  return std::ranges::none_of(std::array{"dds", "exr", "flc", "fst", "hdr", "psd"},
                              [&](auto name) { return codec.isExtensionMatch(name); });
}

// ---- Running them

std::string answerOf(Road const& road, Sample const& sample) {
  try {
    return road.check(sample);
  } catch (ORVIException* thrown) {
    std::string const message = thrown->getMessage().toUtf8();
    delete thrown;
    return "throws \"" + message + '"';
  } catch (std::exception const& thrown) {
    return thrown.what();
  }
}

constexpr int differs = 100;  // exit status after a difference was told

/// What a process that ended early has to say: all of it goes to the standard error, and
/// the sanitizer's summary into the answer.
std::string reasonIn(fs::path const& log, int status) {
  std::string reason = WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "ended early";
  std::ifstream lines(log);
  for (std::string line; std::getline(lines, line);) {
    std::fprintf(stderr, "%s\n", line.c_str());
    if (line.starts_with("SUMMARY: ")) reason = line.substr(9);
  }
  return reason;
}

/// Runs the checks in a child process, and after each that fails in a new one: faults can
/// end a process, or leave it unsound. Answers whether all held.
bool run(std::string const& name, Sample const& sample) {
  static int& current = *static_cast<int*>(mmap(
      nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  fs::path const log = work / "log";
  bool allHold = true;
  auto const report = [&](std::string const& what) {
    std::printf("%s: %s: %s\n", name.c_str(), roads[current].name, what.c_str());
    std::fflush(stdout);
  };
  for (current = 0; current < std::ssize(roads); ++current) {
    pid_t const child = fork();
    if (child == 0) {
      dup2(fileno(std::fopen(log.c_str(), "w")), STDERR_FILENO);
      for (; current < std::ssize(roads); ++current) {
        if (sample.hasSideFiles && !roads[current].concernsPlaces) continue;
        alarm(mostSeconds);
        std::string const what = answerOf(roads[current], sample);
        if (what == notHere || what.empty()) continue;
        report(what);
        _exit(differs);
      }
      _exit(EXIT_SUCCESS);
    }
    int status = -1;
    waitpid(child, &status, 0);
    if (status == 0) continue;
    allHold = false;
    if (!WIFEXITED(status) || WEXITSTATUS(status) != differs)
      report(reasonIn(log, status));
  }
  return allHold;
}

/// Copies the files of an image, without the side files that lie beside it.
std::string copyOf(FileReadDescriptor const& file, fs::path const& path) {
  fs::path const folder = work / "sample";
  fs::remove_all(folder);
  fs::create_directories(folder);
  for (int i = 0; i < file.numClosureSetFiles(); ++i) {
    fs::path const member = file.getClosureSetFilename(i).path();
    fs::copy_file(member, folder / member.filename());
  }
  return folder / path.filename();
}

bool check(Sample sample) {
  bool allHold = true;
  std::string const path = sample.path;
  std::string const frame =
      sample.frame > 0 ? ", frame " + std::to_string(sample.frame) : "";
  FileReadDescriptor const file(FileSpecifier::forPath(path));
  for (Side const& side : sides) {
    sample.path = copyOf(file, path);
    side.write(sample);
    allHold &= run(path + frame + side.name, sample);
    if (!looksForSideFiles(*file.formatCodec())) break;
    sample.hasSideFiles = true;
  }
  return allHold;
}

}  // namespace

int main(int count, char** arguments) {
  bool allHold = count > 1;
  for (std::string const path : std::span(arguments, count).subspan(1)) {
    auto const frames = framesOf(path);
    if (frames.empty()) std::printf("%s: no frame can be read\n", path.c_str());
    allHold &= !frames.empty();
    for (Sample const& sample : frames) allHold &= check(sample);
  }
  fs::remove_all(work);
  return allHold ? EXIT_SUCCESS : EXIT_FAILURE;
}
