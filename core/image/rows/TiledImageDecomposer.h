#pragma once

#include <cstdint>
#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/HeapOperators.h"
#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/blit/RowSplitter.h"
#include "core/blit/RowStitcher.h"
#include "core/image/rows/RowComposer.h"
#include "core/image/tiles/TileStrip.h"
#include "core/paging/Job.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

class TiledImage;

/// Pulls rows and cuts them into the tiles of an image. The four kinds differ in the
/// direction in which they walk over the tiles.
///
/// A strip of tiles is drawn in memory and written once, or as many lines of it at a time
/// as the job manager grants memory for. Lines that the input covers aren't read before.
class TiledImageDecomposer : public Job, public HeapOperators {
 public:
  ~TiledImageDecomposer() override;

  int tileBytes() const override;
  Size jobDimensions() const override;
  int jobTileProgression() const override;
  void onRow(int& row, int& rows) const override;
  /// Draws all rows, or those until the progress callback asks to stop. To be called
  /// once.
  virtual void doJob();

  /// The decomposer for an orientation, or null when there is no such orientation. It
  /// owns the input, which must land inside the image entirely; without one the input is
  /// deleted.
  static std::unique_ptr<TiledImageDecomposer> construct(
      TiledImage* image, RowProviderInterface* input, Offset const& offset,
      Orientation orientation, bool transparent, ImagePixel key);

 protected:
  enum Walk : std::uint8_t { FirstToLast, LastToFirst };

  /// Owns the input from the start, also when it throws. Mirrored rows are drawn so that
  /// their last pixel comes first; the splitter only ever sees rows as they are drawn.
  TiledImageDecomposer(TiledImage* image, RowProviderInterface* input,
                       Offset const& offset, TileStrip::Direction direction, Walk walk,
                       bool mirrored, bool transparent, ImagePixel const& key);

  /// Takes a splitter that mixes the rows with what the image shows.
  void blendThrough(RowSplitter* splitter);

 private:
  bool reportProgress();
  /// False when there is none or the callback asks to stop.
  bool drawNextRow(int line);
  void drawStrip(int strip);

  std::unique_ptr<RowProviderInterface> const input_;
  TiledImage* const image_;
  std::shared_ptr<void> const drawing_;
  Walk const walk_;
  std::int32_t const width_;  // of the input, as its rows
  std::int32_t const rows_;
  // Rows or columns of the image.
  std::int32_t const firstLine_;
  std::int32_t const lastLine_;
  bool const toImageEnd_;  // no line of the image follows the last
  bool covers_;            // whatever it draws over disappears
  std::int32_t progressRow_;
  std::int32_t progressInterval_;
  std::int32_t progressCounter_ = 0;
  bool continue_ = true;
  std::unique_ptr<RowSplitter> splitter_;
  std::unique_ptr<RowSplitter> clipped_;  // draws the input's spans through the splitter
  std::unique_ptr<RowStitcher> mirror_;
  DataBuffer row_;
  DataBuffer mirroredRow_;
  TileStrip strip_;
};

}  // namespace Orvi
