/*
 * Opens an image that consists of a data file and a header file and splits it into frames. The
 * reader finds both files and keeps the header only if it is decodable; the number of frames, the
 * closure set and the choice of frame class all follow from that header. A frame opens the data
 * file for itself, describes its pixels in format_ when it is constructed, and hands its stream
 * and the header to a row iterator that does the reading. Frames refer to the reader's header
 * without copying it, so they need it for as long as they live.
 */
#include "formats/SPOT/SpotReadFile.h"

#include "formats/common/io/OrviFormatsUtility.h"
#include "formats/SPOT/DidorezFormatCodec.h"
#include "formats/SPOT/SpotProperties.h"
#include "formats/SPOT/SpotRowIterator.h"

using CodecSupport::Property;
using Orvi::DataModelAttributes;
using Orvi::FileSpecifier;
using Orvi::FormatCodecPropertyInterface;

namespace {

FileSpecifier dataFileOf(DidorezFormatCodec const& codec, FileSpecifier const& file,
                         Orvi::FindFileInterface* finder) {
  FileSpecifier found;
  codec.findDataFile(file, found, finder);
  return found;
}

bool isComposite(SpotHeader const& header) { return header.sampleBytes() == 1; }

int dataTypeOf(SpotHeader const& header) {
  int type = 0;
  header.getDataType(type);
  return type;
}

int paletteEntriesOf(SpotHeader const& header) {
  int count = 0;
  header.getPaletteEntries(count);
  return count;
}

Property sampleFormatOf(SpotHeader const& header) {
  if (isComposite(header)) return nullptr;
  return std::make_unique<SpotSampleFormat>(dataTypeOf(header));
}

bool isNamed(Orvi::StringBuffer const& name, DidorezFormatCodec::Text text) {
  return OrviFormatsUtility::isSameString(name, CodecSupport::codecText(text));
}

}  // namespace

SpotReadFile::SpotReadFile(DidorezFormatCodec const& codec, FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, dataFileOf(codec, file, finder)) {
  // The search for the header starts from the name that was asked for, not from the data file that
  // was found. Each early return leaves header_ null, which the other methods take as no frames
  // and no closure set.
  if (!codec.FindSpotFile(file, L".hdr", headerFile_, finder)) return;
  auto const data = CodecSupport::openFile(file_);
  if (!data) return;
  header_ = std::make_shared<SpotHeader>(codec, data->size(), headerFile_, finder);
  // An undecodable header is dropped at once, so that the other methods need to test only for
  // null.
  if (header_->isDecodable() != Orvi::ImageFormatCodec::Decodable) header_.reset();
}

int SpotReadFile::numFilesInClosureSet() const { return header_ ? 2 : 0; }

FileSpecifier SpotReadFile::getClosureSetMember(int index) const {
  return index == 0 ? file_ : headerFile_;
}

// With one byte per sample, three bands give 4 frames, the picture and its bands; a single band
// gives 2 if it has a table or a palette, else 1. With two bytes per sample, three bands give 3.
int SpotReadFile::numFrames() const {
  if (!header_) return 0;
  if (!isComposite(*header_)) return header_->bands();
  bool const hasPlanes =
      header_->bands() > 1 || header_->hasLut() || paletteEntriesOf(*header_) > 0;
  return hasPlanes ? 1 + header_->bands() : 1;
}

Orvi::ReadImageFileFrameInterface* SpotReadFile::getFrame(int index) {
  // numFrames() is 0 without a header, so this also keeps the lines below from following a null
  // pointer.
  if (index < 0 || index >= numFrames()) return nullptr;
  if (index == 0 && isComposite(*header_))
    return new SpotReadFileFrame(file_, header_.get());
  return new SpotReadDataPlane(file_, header_.get(), index);
}

SpotFrame::SpotFrame(FileSpecifier const& dataFile, SpotHeader const* header)
    : stream_(CodecSupport::openFile(dataFile)), header_(*header) {
  // The row iterators take the stream by pointer and open it at once, so there has to be an object
  // even where the file couldn't be opened.
  if (!stream_) stream_ = std::make_unique<FormatStreamIo>();
  header_.getDimensions(format_.columns, format_.rows);
  format_.model = DataModelAttributes::TypeRgbGray;
  format_.bitsUsed = 8 * header_.sampleBytes();
}

Orvi::FormatCodecPropertySetIterator* SpotFrame::newPropertySetIterator() {
  auto list = std::make_unique<SpotPropertySetIterator>();
  list->appendProperty(sampleFormatOf(header_).get());
  SpotGeoCorrelation const correlation(&header_);
  list->appendProperty(&correlation);
  return list.release();
}

// The caller owns the result. It is null for the sample format of one-byte samples, too.
FormatCodecPropertyInterface* SpotFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  if (identifier == FormatCodecPropertyInterface::CorrelationProperty)
    return new SpotGeoCorrelation(&header_);
  if (identifier == FormatCodecPropertyInterface::SampleFormatProperty)
    return sampleFormatOf(header_).release();
  return nullptr;
}

FormatCodecPropertyInterface* SpotFrame::getProperty(Orvi::StringBuffer const& name) {
  if (!isNamed(name, DidorezFormatCodec::CorrelationText)) return nullptr;
  return new SpotGeoCorrelation(&header_);
}

SpotReadFileFrame::SpotReadFileFrame(FileSpecifier const& dataFile,
                                     SpotHeader const* header)
    : SpotFrame(dataFile, header) {
  // Three bands come before a palette. A pixel takes 32 bits, of which 24 count, because the
  // iterator delivers four bytes for each.
  if (header_.bands() == 3) {
    format_.model = DataModelAttributes::TypeRgb;
    format_.bitsPerPixel = DataModelAttributes::Bits32;
    format_.bitsUsed = 24;
  } else if (int const entries = paletteEntriesOf(header_); entries > 0) {
    format_.model = DataModelAttributes::TypeRgbPalette;
    // An entry has three bytes, so 256 entries need 768. getPalette() isn't told the size, so the
    // room must be there before the call.
    format_.palette.resize(3 * entries);
    header_.getPalette(format_.palette.data());
  }
}

Orvi::RowIteratorInterface* SpotReadFileFrame::getRowIterator() {
  std::uint8_t red[256], green[256], blue[256];
  // The iterators copy these tables, so they may end with this call. A single band uses the red
  // one alone.
  header_.getLuts(red, green, blue);
  if (header_.bands() == 1) {
    auto rows = std::make_unique<SpotRowIterator_8_8>(stream_.get(), &header_);
    if (header_.hasLut()) rows->setLut(red);
    return rows.release();
  }
  auto rows = std::make_unique<SpotRowIterator_24_32>(
      stream_.get(), &header_,
      header_.isBlueFirst() ? SpotRowIterator::BlueGreenRed
                            : SpotRowIterator::RedGreenBlue);
  if (header_.hasLut()) rows->setLuts(red, green, blue);
  return rows.release();
}

// With one-byte samples frame 0 is the whole picture, so index 2 is band 1; with larger samples
// index 2 is band 2.
SpotReadDataPlane::SpotReadDataPlane(FileSpecifier const& dataFile,
                                     SpotHeader const* header, int index)
    : SpotFrame(dataFile, header),
      index_(index),
      band_(isComposite(*header) ? index - 1 : index) {
  if (header_.sampleBytes() == 2) {
    format_.model = DataModelAttributes::TypeRgbGray16i;
    format_.bitsPerPixel = DataModelAttributes::Bits16;
  } else if (header_.sampleBytes() == 4) {
    format_.model = DataModelAttributes::TypeRgbGray32i;
    format_.bitsPerPixel = DataModelAttributes::Bits32;
  }
  // This has to follow the choice by size: a float replaces the model of 32-bit integers but keeps
  // the 32 bits per pixel set with it.
  int const type = dataTypeOf(header_);
  if (type == SpotHeader::Signed16 || type == SpotHeader::Signed32) {
    format_.dataType = DataModelAttributes::DataSigned;
  } else if (type == SpotHeader::Float32) {
    format_.model = DataModelAttributes::TypeRgbGray32f;
    format_.dataType = DataModelAttributes::DataFloat;
  }
}

int SpotReadDataPlane::index() const { return index_; }

Orvi::RowIteratorInterface* SpotReadDataPlane::getRowIterator() {
  return new SpotRowIterator_Band(stream_.get(), &header_, band_);
}

Orvi::FormatCodecPropertySetIterator* SpotReadDataPlane::newPropertySetIterator() {
  std::unique_ptr<CodecSupport::PropertyList> list(SpotFrame::newPropertySetIterator());
  list->appendProperty(planarMapping().get());
  list->appendProperty(tableLookup().get());
  return list.release();
}

FormatCodecPropertyInterface* SpotReadDataPlane::getProperty(
    Orvi::StringBuffer const& name) {
  // The names that only a band has are tried first; the base answers for the rest.
  if (isNamed(name, DidorezFormatCodec::PlanarMappingText))
    return planarMapping().release();
  if (isNamed(name, DidorezFormatCodec::TableLookupText)) return tableLookup().release();
  return SpotFrame::getProperty(name);
}

Property SpotReadDataPlane::planarMapping() const {
  if (!isComposite(header_) || header_.bands() == 1) return nullptr;
  return std::make_unique<SpotPlanarMapping>(
      static_cast<SpotPlanarMapping::Plane>(band_));
}

Property SpotReadDataPlane::tableLookup() const {
  if (!header_.hasLut()) return nullptr;
  std::uint8_t table[256];
  // If blue is stored first, band 0 takes column 2 and band 2 takes column 0, while green stays at
  // 1.
  header_.getLutColumn(header_.isBlueFirst() ? 2 - band_ : band_, table);
  return std::make_unique<SpotTableLookup>(table);
}
