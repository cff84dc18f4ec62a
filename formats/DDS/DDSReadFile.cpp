/*
 * Presents the mip levels of a texture as the frames of a file. The reader has its filter parse
 * the file once and shares it with the frames, which pass it on to row iterators and properties,
 * so it lives as long as the last of them. getFrame lets only known pixels and possible sizes
 * through, and the frame's constructor relies on that when it looks up the data model.
 */
#include "formats/DDS/DDSReadFile.h"

#include <algorithm>
#include <utility>

#include "formats/DDS/DDSProperties.h"
#include "formats/DDS/DDSRowIterator.h"

using Orvi::FormatCodecPropertyInterface;

namespace {

using Model = Orvi::DataModelAttributes;

// How pixels in one format of the filter are described to the framework. The two 10-bit formats
// have equal entries here and are told apart by channelOrderOf alone.
struct Delivered {
  DDS::ImgFormat format;
  Model::DataModelType model;
  Model::BitsPerPixel bitsPerPixel;
  Model::DataType dataType;
  int numChannels;
};

/// All that the filter delivers.
constexpr Delivered deliveredFormats[] = {
    {DDS::L8, Model::TypeRgbGray, Model::Bits8, Model::DataUnsigned, 1},
    {DDS::L16, Model::TypeRgbGray16i, Model::Bits16, Model::DataUnsigned, 1},
    {DDS::A8B8G8R8, Model::TypeRgb, Model::Bits32, Model::DataUnsigned, 4},
    {DDS::A2R10G10B10, Model::TypeRgb10, Model::Bits32, Model::DataUnsigned, 4},
    {DDS::A2B10G10R10, Model::TypeRgb10, Model::Bits32, Model::DataUnsigned, 4},
    {DDS::R16F, Model::TypeRgbGray16f, Model::Bits16, Model::DataHalf, 1},
    {DDS::A16B16G16R16, Model::TypeRgb16i, Model::Bits64, Model::DataUnsigned, 4},
    {DDS::A16B16G16R16F, Model::TypeRgb16f, Model::Bits64, Model::DataHalf, 4},
    {DDS::A32B32G32R32F, Model::TypeRgb32f, Model::Bits128, Model::DataFloat, 4},
    {DDS::G32R32F, Model::TypeData, Model::Bits64, Model::DataFloat, 2},
    {DDS::R32F, Model::TypeRgbGray32f, Model::Bits32, Model::DataFloat, 1},
    {DDS::BC1Typeless, Model::TypeData, Model::Bits32, Model::DataUnsigned, 4},
};

DDSChannelOrderProperty channelOrderOf(DDS::DDSFilter const& filter) {
  // Direct3D names packed formats from the highest bits down, so A2R10G10B10 has blue in the
  // lowest bits and thus first.
  return DDSChannelOrderProperty(filter.ImageFormat() == DDS::A2R10G10B10
                                     ? DDSChannelOrderProperty::BlueFirst
                                     : DDSChannelOrderProperty::RedFirst);
}

}  // namespace

DDSReadFile::DDSReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file)
    : ReadFileBase(codec, file) {
  filter_->Initialize(file);
}

int DDSReadFile::numFrames() const { return filter_->MipLevels(); }

Orvi::ReadImageFileFrameInterface* DDSReadFile::getFrame(int index) {
  // These checks come before the frame is made because its constructor can't report a failure by
  // returning null.
  if (index < 0 || index >= numFrames() || filter_->ImageFormat() == DDS::UnknownFormat ||
      !filter_->HasPossibleSize())
    return nullptr;
  return new DDSReadFileFrame(filter_, index);
}

DDSReadFileFrame::DDSReadFileFrame(std::shared_ptr<DDS::DDSFilter const> filter,
                                   int level)
    : filter_(std::move(filter)), level_(level) {
  // The result is dereferenced unchecked, so each format the filter can deliver needs an entry in
  // the table.
  Delivered const& pixels =
      *std::ranges::find(deliveredFormats, filter_->ImageFormat(), &Delivered::format);
  numChannels_ = pixels.numChannels;
  // With six faces of 256 x 256, level 0 has 1536 rows and level 1 has 768. All bits count as
  // used, 32 for A8B8G8R8, which tells a writer that alpha has a meaning.
  format_ = {.rows = filter_->Height(level) * filter_->NumSurfaces(level),
             .columns = filter_->Width(level),
             .model = pixels.model,
             .bitsPerPixel = pixels.bitsPerPixel,
             .bitsUsed = 8 * filter_->BytesPerPixel(),
             .dataType = pixels.dataType};
}

bool DDSReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  return method == SequentialRows || method == SubRegionRows;
}

int DDSReadFileFrame::index() const { return level_; }

void DDSReadFileFrame::dimensions(int& rows, int& columns, int& depth) const {
  filter_->ImageDimension(columns, rows, depth);
  // ImageDimension speaks of level 0, so the values are brought to this level. A depth of 16
  // becomes 4 at level 2, and at level 5 the shift gives 0, which is raised to 1.
  rows = depth == 1 ? format_.rows : filter_->Height(level_);
  columns = format_.columns;
  depth = std::max(1, depth >> level_);
}

Orvi::RowIteratorInterface* DDSReadFileFrame::getRowIterator() {
  return new DDSRowIterator(filter_, format_.rows, format_.columns, level_);
}

Orvi::FormatCodecPropertySetIterator* DDSReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<DDSFormatCodecPropertySetIterator>();
  // The properties passed in are temporaries that end with their statement, so the list must not
  // depend on their addresses.
  auto const append = [&](auto const& property) { list->appendProperty(&property); };
  append(DDSImageTypeProperty(filter_->ImageType()));
  if (filter_->IsCompressed()) append(DDSEncodedDataProperty(filter_));
  if (filter_->ImageType() == DDS::CubeMap) append(DDSCubeMap(filter_));
  // Gray and two-channel pixels have no order of colours to tell.
  if (numChannels_ >= 3) append(channelOrderOf(*filter_));
  return list.release();
}

FormatCodecPropertyInterface* DDSReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier != FormatCodecPropertyInterface::ChannelOrderProperty) return nullptr;
  // The property is a temporary, so a clone on the heap is returned.
  return channelOrderOf(*filter_).clone();
}

FormatCodecPropertyInterface* DDSReadFileFrame::getProperty(Orvi::StringBuffer const&) {
  return nullptr;
}
