/*
 * Presents an OpenEXR file as a list of frames and describes each of them. The file object opens
 * the input, sorts its channels into frames and, for a tiled file, opens a second view that knows
 * about levels. The frames it hands out share both handles, so they remain usable after the file
 * object is gone. A frame works out its pixel format from its channel and the data window, and
 * that format later decides which row iterator reads it. Header attributes become properties, and
 * tile levels answer which reduced sizes exist.
 */
#include "formats/OpenEXR/EXRReadFile.h"

#include <ImfChannelList.h>
#include <ImfHeader.h>
#include <ImfPartType.h>
#include <ImfStandardAttributes.h>
#include <ImfTiledInputFile.h>
#include <ImfVersion.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>
#include <utility>

#include "core/model/DataModel.h"
#include "formats/OpenEXR/EXRLibrary.h"
#include "formats/OpenEXR/EXRProperties.h"
#include "formats/OpenEXR/EXRRowIterator.h"

using Orvi::FormatCodecPropertyInterface;
using Orvi::Size;

namespace {

using Model = Orvi::DataModelAttributes;

struct Pixels {
  Model::DataModelType model;
  Model::BitsPerPixel bitsPerPixel;
  Model::DataType dataType;
};

// By Imf::PixelType: unsigned integers, halves, floats.
constexpr Pixels colourPixels[] = {
    {Model::TypeData, Model::Bits32, Model::DataUnsigned},
    {Model::TypeRgb16f, Model::Bits64, Model::DataHalf},
    {Model::TypeRgb32f, Model::Bits128, Model::DataFloat},
};
constexpr Pixels singlePixels[] = {
    {Model::TypeRgbGray32i, Model::Bits32, Model::DataUnsigned},
    {Model::TypeRgbGray16f, Model::Bits16, Model::DataHalf},
    {Model::TypeRgbGray32f, Model::Bits32, Model::DataFloat},
};

// Whole names are compared, case included. A layered name such as "diffuse.R" doesn't match and
// becomes a frame of its own.
constexpr std::string_view colourNames[] = {"R", "G", "B", "A", "Y", "RY", "BY"};

// All colour channels together make one frame, which goes to the front when the first of them is
// met; the rest are dropped. The library lists channels sorted by name, so A, B, G, R, Z gives two
// frames: a colour frame represented by A, and Z.
std::vector<EXRFrameChannel> framesOf(Imf::ChannelList const& channels) {
  std::vector<EXRFrameChannel> frames;
  for (auto i = channels.begin(); i != channels.end(); ++i) {
    EXRFrameChannel const frame{i.name(), i.channel().type,
                                std::ranges::count(colourNames, i.name()) > 0};
    if (!frame.isColour)
      frames.push_back(frame);
    else if (frames.empty() || !frames.front().isColour)
      frames.insert(frames.begin(), frame);
  }
  return frames;
}

// Level numbers, not sizes: the smaller picture has the higher number.
struct LevelPair {
  int smaller, larger;
};

// Level n is 2^n times smaller than the frame. With 5 levels, a factor of 3 lies between 2 and 4
// and gives {2, 1}, while 4 is met exactly and gives {2, 2}. A factor of 40 is past the last
// reduction, 16, and gives {4, 4}.
LevelPair levelsAround(double factor, int numLevels) {
  for (int level = 0; level < numLevels; ++level) {
    double const reduction = std::ldexp(1.0, level);
    if (reduction == factor) return {level, level};
    if (reduction > factor) return {level, std::max(level - 1, 0)};
  }
  return {numLevels - 1, numLevels - 1};
}

EXRFrameType::ExrFrameType colourFrameType(Imf::Header const& header) {
  if (!Imf::hasEnvmap(header)) return EXRFrameType::Image;
  // The file's byte need not be one that the enumeration can hold.
  int kind = 0;
  std::memcpy(&kind, &Imf::envmap(header), sizeof kind);
  return kind == Imf::ENVMAP_LATLONG ? EXRFrameType::LatLongMap
         : kind == Imf::ENVMAP_CUBE  ? EXRFrameType::CubeMap
                                     : EXRFrameType::Image;
}

// Call it only when the header has the attribute, because the library throws for one that is
// missing.
EXRChromaticities chromaticitiesOf(Imf::Header const& header) {
  auto const point = [](Imath::V2f const& xy) { return Vector2f{xy.x, xy.y}; };
  Imf::Chromaticities const& stated = Imf::chromaticities(header);
  return {point(stated.red), point(stated.green), point(stated.blue),
          point(stated.white)};
}

}  // namespace

EXRReadFile::EXRReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file)
    : ReadFileBase(codec, file),
      input_(EXR::openInputFile(file)),
      frames_(framesOf(input_->header().channels())) {
  // InputFile shows the full resolution only; level counts and sizes have to come from this second
  // object.
  if (Imf::isTiled(input_->version()))
    tiles_ = EXR::guarded(
        [&] { return std::make_shared<Imf::TiledInputFile>(input_->fileName()); });
}

EXRReadFile::~EXRReadFile() = default;

int EXRReadFile::numFrames() const { return static_cast<int>(frames_.size()); }

// The caller gets a new object at each call, or null for an index out of range.
Orvi::ReadImageFileFrameInterface* EXRReadFile::getFrame(int index) {
  if (index < 0 || index >= numFrames()) return nullptr;
  return new EXRReadFileFrame(index, frames_[index], input_, tiles_);
}

EXRReadFileFrame::EXRReadFileFrame(int index, EXRFrameChannel channel,
                                   std::shared_ptr<Imf::InputFile> input,
                                   std::shared_ptr<Imf::TiledInputFile const> tiles)
    : index_(index),
      channel_(std::move(channel)),
      input_(std::move(input)),
      tiles_(std::move(tiles)) {
  // The box's size is maximum minus minimum, though both corners hold pixels, hence the + 1 below.
  // A window from (10, 20) to (109, 69) has size (99, 49), which is 100 columns and 50 rows.
  Imath::V2i const extent = input_->header().dataWindow().size();
  // The type is used as an index, so the tables must keep the order of the library's enumeration.
  // For a colour frame, the first colour channel by name decides for the others too.
  Pixels const& pixels = (channel_.isColour ? colourPixels : singlePixels)[channel_.type];
  format_ = {.rows = extent.y + 1,
             .columns = extent.x + 1,
             .model = pixels.model,
             .bitsPerPixel = pixels.bitsPerPixel,
             .bitsUsed = Orvi::DataModel::bitsPerPixel(pixels.bitsPerPixel),
             .dataType = pixels.dataType};
}

// TypeRgb16f occurs only in the colour table, so the model alone tells both that it is colour and
// that it is half.
bool EXRReadFileFrame::hasHalfColours() const {
  return format_.model == Model::TypeRgb16f;
}

bool EXRReadFileFrame::hasLevels() const {
  Imf::Header const& header = input_->header();
  // Ask whether there is a description first: the library throws when a header without one is
  // asked for it.
  return header.hasTileDescription() && header.tileDescription().mode != Imf::ONE_LEVEL;
}

bool EXRReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  if (method == SubSampledRows) return hasHalfColours() && hasLevels();
  return method == SequentialRows;
}

int EXRReadFileFrame::index() const { return index_; }

// Nothing is read yet; the iterators load their picture in beginReadingRows.
Orvi::RowIteratorInterface* EXRReadFileFrame::getRowIterator() {
  int const rows = format_.rows, columns = format_.columns;
  switch (format_.model) {
    case Model::TypeRgb16f:
      // The constructor takes just the file name from the tiled file, so a bare pointer will do.
      return new EXRRowIteratorRGBA(input_, tiles_.get(), rows, columns);
    case Model::TypeRgb32f:
      return new EXRRowIteratorRGBA32f(input_, rows, columns);
    case Model::TypeRgbGray32i:
      // The library flattens deep files, but for integers, which it leaves as they were.
      if (input_->header().hasType() && Imf::isDeepData(input_->header().type()))
        return nullptr;
      return new EXRChannelRowIterator<unsigned int>(input_, channel_.name, rows,
                                                     columns);
    case Model::TypeRgbGray16f:
      return new EXRChannelRowIterator<Imath::half>(input_, channel_.name, rows, columns);
    case Model::TypeRgbGray32f:
      return new EXRChannelRowIterator<float>(input_, channel_.name, rows, columns);
    // Colour frames of unsigned integers have the model TypeData and end here, without rows.
    default:
      return nullptr;
  }
}

bool EXRReadFileFrame::canProvideTileSize(int count, int* sizes) const {
  if (!input_->header().hasTileDescription() || !sizes || count < 1) return false;
  Imf::TileDescription const& tile = input_->header().tileDescription();
  return tile.xSize == tile.ySize &&
         std::count(sizes, sizes + count, static_cast<int>(tile.xSize)) > 0;
}

Orvi::FormatCodecPropertySetIterator* EXRReadFileFrame::newPropertySetIterator() {
  Imf::Header const& header = input_->header();
  auto list = std::make_unique<EXRPropertySetIterator>();
  // The properties passed in are temporaries, so the address is valid only during the call.
  auto const append = [&](auto const& property) { list->appendProperty(&property); };
  if (channel_.isColour) {
    if (Imf::hasChromaticities(header)) append(chromaticitiesOf(header));
    append(EXRFrameType(colourFrameType(header)));
    append(EXRFrameUsage(EXRFrameUsage::Colour));
  } else {
    append(EXRFrameType(EXRFrameType::SingleChannel));
    append(EXRFrameUsage(channel_.name == "Z" ? EXRFrameUsage::Depth
                                              : EXRFrameUsage::OtherData));
    append(EXRFrameName(channel_.name.c_str()));
  }
  Imath::Box2i const& window = header.displayWindow();
  append(EXRDisplayWindow({window.min.x, window.min.y}, {window.max.x, window.max.y}));
  append(ExrChannelOrderProperty(ExrChannelOrderProperty::RedFirst));
  return list.release();
}

// The other properties have no identifier and can be had only from newPropertySetIterator.
FormatCodecPropertyInterface* EXRReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier != FormatCodecPropertyInterface::ChannelOrderProperty) return nullptr;
  return new ExrChannelOrderProperty(ExrChannelOrderProperty::RedFirst);
}

FormatCodecPropertyInterface* EXRReadFileFrame::getProperty(Orvi::StringBuffer const&) {
  return nullptr;
}

bool EXRReadFileFrame::getAvailableResolution(Size const& full, Size const& wanted,
                                              Size& first, Size& second) {
  if (!hasHalfColours()) return false;
  if (!tiles_ || !hasLevels() || wanted.width >= full.width ||
      wanted.height >= full.height) {
    first = second = full;
    return true;
  }
  double acrossFactor = static_cast<double>(full.width) / wanted.width;
  double downFactor = static_cast<double>(full.height) / wanted.height;
  // A mipmap has one level number for both sides, so the side that needs less reduction decides.
  // For a 4096 x 2048 frame and a wanted 1000 x 200, the factors are 4.096 and 10.24. A mipmap
  // uses 4.096 for both and offers 512 x 256 and 1024 x 512; with separate levels for each side,
  // the answer is 512 x 128 and 1024 x 256.
  if (tiles_->levelMode() == Imf::MIPMAP_LEVELS)
    acrossFactor = downFactor = std::min(acrossFactor, downFactor);
  LevelPair const across = levelsAround(acrossFactor, tiles_->numXLevels());
  LevelPair const down = levelsAround(downFactor, tiles_->numYLevels());
  first = {tiles_->levelWidth(across.smaller), tiles_->levelHeight(down.smaller)};
  second = {tiles_->levelWidth(across.larger), tiles_->levelHeight(down.larger)};
  return true;
}
