#pragma once

#include <cstdint>
#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/HeapOperators.h"
#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/blit/RowSplitter.h"
#include "core/image/Orientation.h"
#include "core/image/RowComposer.h"
#include "core/image/TileStrip.h"
#include "core/paging/Job.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

class TiledImage;

/// Pulls rows and cuts them into the tiles of an image. The four kinds differ in the
/// direction in which they walk over the tiles.
///
/// A strip of tiles is drawn in memory and written once, or as many lines of it at a time
/// as the job manager grants memory for. Tiles that the input covers wholly aren't read
/// before.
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
  /// `Up`: the first row goes to the lowest line of the destination.
  enum Walk : std::uint8_t { Up, Down };
  struct Drawing {
    bool mirrored;
    bool transparent;
    /// Part of the source, 0 to 255, that is mixed into RGBA; below 0 it is drawn as it
    /// is.
    bool blended;
    int blend;
  };

  TiledImageDecomposer(TiledImage* image, RowProviderInterface* input,
                       Offset const& offset, TileStrip::Direction direction, Walk walk,
                       Drawing const& drawing, ImagePixel const& key);

 private:
  bool reportProgress();
  void drawNextRow();
  void drawStrip(int strip);

  std::unique_ptr<RowProviderInterface> input_;
  TiledImage* const image_;
  TileStrip::Direction const direction_;
  Walk const walk_;
  /// Pixels of an input row, and the rows in all.
  std::int32_t const width_;
  std::int32_t const rows_;
  std::int32_t const edge_;
  std::int32_t progressRow_;
  std::int32_t progressInterval_;
  std::int32_t progressCounter_ = 0;
  bool continue_ = true;
  std::unique_ptr<RowSplitter> splitter_;
  /// Draws through the splitter where the input knows its spans.
  std::unique_ptr<RowSplitter> clipped_;
  TileMemoryBlock* block_ = nullptr;
  TileStrip strip_;
};

}  // namespace Orvi
