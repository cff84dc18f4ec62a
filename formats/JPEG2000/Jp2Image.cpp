/*
 * Opens JPEG 2000 data from a file or another source and answers what its headers say. `open`
 * reads the boxes, lets the embedding file overrule them, and builds the image, whose code stream
 * reads its main header at once. Tiles are looked for only when `findTiles` is called, and
 * georeferences are read from their boxes on each request. Damage found while opening becomes a
 * null result.
 */
#include "formats/JPEG2000/Jp2Image.h"

#include "formats/common/CodecSupport.h"
#include "formats/JPEG2000/Jp2BlockStore.h"

namespace {

// 8 MiB. It bounds the memory that a box's stated size can claim.
constexpr std::int64_t largestGeoBox = 8 << 20;

class FileSource : public Jp2Source {
 public:
  explicit FileSource(std::unique_ptr<FormatStreamIo> file)
      : file_(std::move(file)), length_(file_->size()) {}

  std::int64_t length() const override { return length_; }

 private:
  bool read(std::int64_t position, std::span<std::uint8_t> bytes) override {
    return file_->readAt(position, bytes);
  }

  // Has to stay before `length_`, which is initialised from it.
  std::unique_ptr<FormatStreamIo> const file_;
  std::int64_t const length_;
};

}  // namespace

std::shared_ptr<Jp2Image const> Jp2Image::open(Orvi::FileSpecifier const& file) {
  auto stream = CodecSupport::openFile(file);
  return stream ? open(std::make_unique<FileSource>(std::move(stream))) : nullptr;
}

std::shared_ptr<Jp2Image const> Jp2Image::open(std::unique_ptr<Jp2Source> source,
                                               Jp2Embedding const& embedding) {
  try {
    auto boxes = Jp2Boxes::read(*source);
    if (!boxes) return nullptr;
    // Must happen before the constructor, which derives the bands from these boxes.
    if (embedding.hasPalette) boxes->palette.clear();
    if (embedding.hasColours) {
      boxes->channelDefinitions.clear();
      boxes->colourSpace.reset();
    }
    return std::shared_ptr<Jp2Image const>(
        new Jp2Image(std::move(source), std::move(*boxes), embedding));
  } catch (Orvi::ORVIException* damage) {
    // These exceptions are thrown as pointers, so whoever catches one has to free it.
    delete damage;
    return nullptr;
  }
}

// Relies on the order of the members: the code stream refers to the source, and the bands need its
// number of components.
Jp2Image::Jp2Image(std::unique_ptr<Jp2Source> source, Jp2Boxes boxes,
                   Jp2Embedding const& embedding)
    : source_(std::move(source)),
      boxes_(std::move(boxes)),
      samples_(embedding.samples),
      codeStream_(*source_, boxes_.codeStream),
      bands_(boxes_.bands(static_cast<int>(codeStream_.components().size()))) {
  if (embedding.size.width > 0) {
    codeStream_.countSamples(embedding.size.width, embedding.size.height);
    return;
  }
  // A damaged size can take minutes until the data fail. Only embedded files are known to
  // have a wrong one in their header.
  Jp2Rect const image = codeStream_.image();
  // Without a size in the boxes there is nothing to compare.
  if (boxes_.columns > 0 &&
      (boxes_.columns != image.width() || boxes_.rows != image.height()))
    CodecSupport::failCorrupt();
}

// The code stream still exists here, as members are destroyed after this body.
Jp2Image::~Jp2Image() { Jp2BlockStore::get().drop(codeStream_); }

Orvi::Size Jp2Image::size() const {
  return {static_cast<int>(codeStream_.image().width()),
          static_cast<int>(codeStream_.image().height())};
}

bool Jp2Image::convertsYcc() const {
  return boxes_.colourSpace == Jp2Boxes::Sycc && bands_.size() >= 3;
}

std::optional<Jp2GeoReference> Jp2Image::readGeoReference() const {
  auto const contentsOf = [this](Jp2Range box) {
    // A box that is too large is passed on empty, like one that can't be read.
    std::vector<std::uint8_t> bytes(box.size() <= largestGeoBox ? box.size() : 0);
    if (!source_->readAt(box.start, bytes)) bytes.clear();
    return bytes;
  };
  // GeoTIFF goes first. If it can't be understood, the XML boxes are tried in order until one can.
  if (boxes_.geoTiff.size() > 0)
    if (auto place = Jp2GeoReference::fromGeoTiff(contentsOf(boxes_.geoTiff), size()))
      return place;
  for (Jp2Range const& box : boxes_.xml)
    if (auto place = Jp2GeoReference::fromGml(contentsOf(box), size())) return place;
  return std::nullopt;
}

void Jp2Image::findTiles() const {
  // Threads that come meanwhile wait for the first. If it throws, the next call tries again.
  std::call_once(tilesFound_, [this] { codeStream_.findTiles(); });
}
