/*
 * Draws input rows into a tiled image, one strip of tiles after the other. doJob finds the strips
 * and drawStrip goes through the lines of one: it holds memory for them, reads what must survive,
 * draws with drawNextRow and writes back. Each row is mirrored if asked, then handed to the
 * splitter, wrapped in a ClippedDraw when the input has spans, which copies it piece by piece into
 * the tiles. A stop from the progress callback stays in continue_ and ends the loops.
 */
#include "core/image/rows/TiledImageDecomposer.h"

#include <algorithm>

#include "core/blit/DeepColors.h"
#include "core/blit/OneBitSplitters.h"
#include "core/image/rows/ClippedDraw.h"
#include "core/image/rows/TiledImageBottomUpRowDecomposer.h"
#include "core/image/rows/TiledImageLeftRightColumnDecomposer.h"
#include "core/image/rows/TiledImageRightLeftColumnDecomposer.h"
#include "core/image/rows/TiledImageTopDownRowDecomposer.h"
#include "core/image/TiledImage.h"
#include "core/paging/JobManager.h"
#include "core/session/ORVISession.h"

namespace Orvi {

TiledImageDecomposer::TiledImageDecomposer(TiledImage* image, RowProviderInterface* input,
                                           Offset const& offset,
                                           TileStrip::Direction direction, Walk walk,
                                           bool mirrored, bool transparent,
                                           ImagePixel const& key)
    : input_(input),
      image_(image),
      drawing_(image->drawing()),
      walk_(walk),
      width_(input->size().width),
      rows_(input->size().height),
      firstLine_(direction == TileStrip::AlongRow ? offset.y : offset.x),
      lastLine_(firstLine_ + rows_ - 1),
      toImageEnd_(lastLine_ + 1 == (direction == TileStrip::AlongRow
                                        ? image->size().height
                                        : image->size().width)),
      covers_(!transparent && !input->hasSpanInfo()),
      progressRow_(walk == FirstToLast ? firstLine_ : lastLine_),
      progressInterval_(rows_ < 101 ? 1 : rows_ / 100),
      strip_(*this, *image, direction,
             direction == TileStrip::AlongRow ? offset.x : offset.y, width_) {
  DataModel const& model = *image->dataModel();
  auto const bitsPerPixel = model.bitsPerPixel();
  // Bits that were complemented on the way are transparent where they are 1.
  bool const onesAreTransparent =
      transparent && key.pixelType == DataModelAttributes::PixelBitonal && key.value[0];
  // The order matters: bits whose key is 1 go first to a splitter of their own, then transparent
  // deep colours. What is still without a splitter takes the general one, which gets the key.
  if (onesAreTransparent)
    splitter_ = std::make_unique<BitClearingRowSplitter>();
  else if (transparent)
    splitter_.reset(
        newDeepColorDrawing<DeepColorSplitter, RowSplitter>(model.dataModelType()));
  if (!splitter_)
    splitter_.reset(
        newRowSplitter(bitsPerPixel, RowSplitter::LeftToRight, transparent, &key));
  if (mirrored)
    mirror_.reset(newRowStitcher(bitsPerPixel, RowStitcher::RightToLeft, false, nullptr));
  if (input->hasSpanInfo())
    clipped_ = std::make_unique<ClippedDraw>(input, splitter_.get(), mirrored);
  setJobManager(ORVISession::Session()->jobManager());
  jobManager()->registerJob(this);
}

// Needed when drawing threw, as drawStrip then didn't reach its own leave.
TiledImageDecomposer::~TiledImageDecomposer() { strip_.leave(); }

void TiledImageDecomposer::blendThrough(RowSplitter* splitter) {
  splitter_.reset(splitter);
  // clipped_ was built on the splitter that is now deleted, so it has to be made anew.
  if (clipped_)
    clipped_ = std::make_unique<ClippedDraw>(input_.get(), splitter, mirror_ != nullptr);
  // Blending needs the old pixels, so drawStrip must read them.
  covers_ = false;
}

void TiledImageDecomposer::doJob() {
  row_.setSize(input_->bytesPerRow());
  if (mirror_) mirroredRow_.setSize(input_->bytesPerRow());
  int const first = firstLine_ / strip_.edge();
  int const last = lastLine_ / strip_.edge();
  for (int strip = 0; strip <= last - first && continue_; ++strip)
    drawStrip(walk_ == FirstToLast ? first + strip : last - strip);
  ORVISession& session = *ORVISession::Session();
  if (continue_ && session.hasRegisteredCallback())
    session.progressCallback()->onProcessRow(rows_, rows_);
}

void TiledImageDecomposer::drawStrip(int strip) {
  strip_.enter(strip);
  int const edge = strip_.edge();
  int const first = std::max(firstLine_ - strip * edge, 0);
  int const last = std::min(lastLine_ - strip * edge, edge - 1);
  int const step = walk_ == FirstToLast ? 1 : -1;
  int const end = walk_ == FirstToLast ? last : first;
  // Whole tiles are written in one go, so what is behind the image's end goes along.
  bool const whole =
      strip_.capacity() == edge && first == 0 && (last == edge - 1 || toImageEnd_);
  int line = walk_ == FirstToLast ? first : last;
  // Each pass draws as many lines as memory is held for, so a strip may take several.
  while (line >= first && line <= last && continue_ && input_->rowsRemaining() > 0) {
    if (whole)
      strip_.hold(0, edge - 1);
    else
      strip_.hold(line, end);
    if (covers_)
      strip_.clearBehind(last);
    else
      strip_.read();
    int const firstDrawn = line;
    // The hold is tested before drawNextRow, because that pulls a row from the input, and a row
    // without a line in memory would be lost.
    while (line >= first && line <= last && strip_.holds(strip, line) &&
           drawNextRow(line))
      line += step;
    // Without progress there is nothing to write, and another pass could go on forever.
    if (line == firstDrawn) break;
    // Whole tiles are written only once all their lines are drawn. Otherwise just the drawn ones
    // go out: walking back from 43 and stopping before 20 writes 21 to 43.
    if (whole && line == end + step)
      strip_.write(*image_, 0, edge - 1);
    else
      strip_.write(*image_, std::min(firstDrawn, line - step),
                   std::max(firstDrawn, line - step));
  }
  strip_.finish();
  strip_.leave();
}

bool TiledImageDecomposer::drawNextRow(int line) {
  // The callback is asked before the row is pulled, so a stop consumes none.
  if (input_->rowsRemaining() <= 0 || !reportProgress()) return false;
  input_->getNextRow(row_);
  unsigned char* pixels = row_.dataPtr();
  if (mirror_) {
    mirror_->setDestination(mirroredRow_.dataPtr(), 0, width_);
    mirror_->blit(pixels, 0, width_);
    pixels = mirroredRow_.dataPtr();
  }
  RowSplitter& splitter = clipped_ ? *clipped_ : *splitter_;
  splitter.setSourceRow(pixels, width_);
  strip_.forPieces(line,
                   [&splitter](unsigned char* tile, int offset, int position, int count) {
                     splitter.copy(tile, offset, position, count);
                   });
  return true;
}

bool TiledImageDecomposer::reportProgress() {
  ORVISession& session = *ORVISession::Session();
  if (!session.hasRegisteredCallback()) return true;
  progressRow_ = rows_ - input_->rowsRemaining();
  // The counter has to exceed the interval: with 1000 rows that is 10, so the callback runs at
  // every 11th row.
  if (++progressCounter_ > progressInterval_) {
    progressCounter_ = 0;
    continue_ = session.progressCallback()->onProcessRow(progressRow_, rows_);
  }
  return continue_;
}

int TiledImageDecomposer::tileBytes() const { return image_->bytesPerTile(); }

Size TiledImageDecomposer::jobDimensions() const {
  int const edge = strip_.edge();
  return {lastLine_ / edge - firstLine_ / edge + 1, strip_.tiles()};
}

int TiledImageDecomposer::jobTileProgression() const {
  return walk_ == FirstToLast ? 0 : 1;
}

void TiledImageDecomposer::onRow(int& row, int& rows) const {
  row = progressRow_;
  rows = rows_;
}

std::unique_ptr<TiledImageDecomposer> TiledImageDecomposer::construct(
    TiledImage* image, RowProviderInterface* input, Offset const& offset,
    Orientation orientation, bool transparent, ImagePixel key) {
  using TopDown = TiledImageTopDownRowDecomposer;
  using BottomUp = TiledImageBottomUpRowDecomposer;
  using LeftRight = TiledImageLeftRightColumnDecomposer;
  using RightLeft = TiledImageRightLeftColumnDecomposer;
  std::unique_ptr<RowProviderInterface> owned(input);
  // The job has its memory before it takes the input.
  auto const make = [&]<typename Decomposer>(RowComposer::RowProgression progression) {
    return std::unique_ptr<Decomposer>(
        new Decomposer(image, owned.release(), offset, progression, transparent, key));
  };
  // The pairs are those of RowComposer::construct, so rows drawn at an orientation are read back
  // in their own order at the same one. Both switches have to change together.
  switch (orientation) {
    case OrientationTopDown:
      return make.operator()<TopDown>(RowComposer::RowForward);
    case OrientationMirrored:
      return make.operator()<TopDown>(RowComposer::RowMirrored);
    case OrientationUpsideDown:
      return make.operator()<BottomUp>(RowComposer::RowForward);
    case OrientationHalfTurn:
      return make.operator()<BottomUp>(RowComposer::RowMirrored);
    case OrientationTransposed:
      return make.operator()<LeftRight>(RowComposer::ColumnForward);
    case OrientationTurnedLeft:
      return make.operator()<RightLeft>(RowComposer::ColumnForward);
    case OrientationTurnedRight:
      return make.operator()<LeftRight>(RowComposer::ColumnMirrored);
    case OrientationTransverse:
      return make.operator()<RightLeft>(RowComposer::ColumnMirrored);
  }
  return nullptr;
}

}  // namespace Orvi
