/*
 * Delivers a rectangle of a tiled image one output row at a time, along image rows or columns and
 * in either direction. A row is copied out of the strip of tiles that line_ crosses; the tiles are
 * read when the strip doesn't hold that line yet and left as soon as the walk goes beyond them.
 * The first request registers the composer as a job, before it reads a tile. Skipping moves the
 * same position without reading.
 */
#include "core/image/rows/TiledRowComposer.h"

#include <cstring>

#include "core/image/TiledImage.h"
#include "core/paging/JobManager.h"
#include "core/session/ORVISession.h"

namespace Orvi {

// Along columns the sizes swap: 300 by 200 pixels become 300 output rows of 200 pixels, and
// lastLine_ is offset.x + 299.
TiledRowComposer::TiledRowComposer(TiledImage const* image, Size const& size,
                                   Offset const& offset, TileStrip::Direction direction,
                                   Walk walk, bool mirrored)
    : image_(image),
      reading_(image->reading()),
      walk_(walk),
      width_(direction == TileStrip::AlongRow ? size.width : size.height),
      rows_(direction == TileStrip::AlongRow ? size.height : size.width),
      bytesPerRow_(DataModel::bytesPerRow(width_, image->dataModel()->bitsPerPixel())),
      firstLine_(direction == TileStrip::AlongRow ? offset.y : offset.x),
      lastLine_(firstLine_ + rows_ - 1),
      line_(walk == FirstToLast ? firstLine_ : lastLine_),
      stitcher_(
          newRowStitcher(image->dataModel()->bitsPerPixel(),
                         mirrored ? RowStitcher::RightToLeft : RowStitcher::LeftToRight,
                         false, nullptr)),
      strip_(*this, *image, direction,
             direction == TileStrip::AlongRow ? offset.x : offset.y, width_) {}

TiledRowComposer::~TiledRowComposer() { strip_.leave(); }

void TiledRowComposer::registerOnce() {
  if (registered_) return;
  setJobManager(ORVISession::Session()->jobManager());
  jobManager()->registerJob(this);
  registered_ = true;
}

void TiledRowComposer::getNextRow(DataBuffer& row) {
  if (delivered_ == rows_) return;
  registerOnce();
  // Whatever else the row holds is never left as it was: neither what is behind its
  // pixels nor, when the tiles can't be read, the pixels.
  std::uint8_t* const pixels = row.dataPtr();
  clearPadding(row);
  if (!strip_.holds(line_ / strip_.edge(), line_ % strip_.edge())) {
    try {
      pageInTiles();
    } catch (...) {
      // The strip must not claim lines whose reading failed, or the next call would copy them.
      strip_.holdNothing();
      std::memset(pixels, 0, bytesPerRow_);
      throw;
    }
  }
  stitcher_->setDestination(pixels, 0, width_);
  strip_.forPieces(line_ % strip_.edge(),
                   [this](unsigned char* tile, int offset, int, int count) {
                     stitcher_->blit(tile, offset, count);
                   });
  moveOn();
}

void TiledRowComposer::skipNextRow() {
  if (delivered_ == rows_) return;
  registerOnce();
  moveOn();
}

void TiledRowComposer::pageInTiles() {
  int const edge = strip_.edge();
  int const strip = line_ / edge;
  int const end = walk_ == FirstToLast ? lastLine_ : firstLine_;
  int const endOfStrip = walk_ == FirstToLast ? edge - 1 : 0;
  strip_.enter(strip);
  strip_.hold(line_ % edge, end / edge == strip ? end % edge : endOfStrip);
  strip_.read();
}

void TiledRowComposer::moveOn() {
  int const strip = line_ / strip_.edge();
  line_ += walk_ == FirstToLast ? 1 : -1;
  ++delivered_;
  if (delivered_ == rows_ || line_ / strip_.edge() != strip) strip_.leave();
}

int TiledRowComposer::tileBytes() const { return image_->bytesPerTile(); }

Size TiledRowComposer::jobDimensions() const {
  int const edge = strip_.edge();
  return {lastLine_ / edge - firstLine_ / edge + 1, strip_.tiles()};
}

int TiledRowComposer::jobTileProgression() const { return walk_ == FirstToLast ? 0 : 1; }

void TiledRowComposer::onRow(int& row, int& rows) const {
  row = line_;
  rows = rows_;
}

Size TiledRowComposer::size() const { return {width_, rows_}; }

DataModel const* TiledRowComposer::dataModel() const { return image_->dataModel(); }

bool TiledRowComposer::isValid() const { return image_ && stitcher_; }

int TiledRowComposer::rowsRemaining() { return rows_ - delivered_; }

}  // namespace Orvi
