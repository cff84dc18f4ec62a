#pragma once

#include <cstdint>
#include <memory>

#include "core/blit/RowStitcher.h"
#include "core/image/rows/RowComposer.h"
#include "core/image/tiles/TileStrip.h"
#include "core/paging/Job.h"
#include "core/pipeline/WholeRows.h"

namespace Orvi {

class TiledImage;

/// What the composers of tiled images share: they differ in the direction in which they
/// walk over the tiles.
///
/// The tiles that a strip of output rows crosses are read once, or as many lines of them
/// at a time as the job manager grants memory for.
class TiledRowComposer : public RowComposer, public WholeRows, public Job {
 public:
  ~TiledRowComposer() override;

  void skipNextRow() override;
  int tileBytes() const override;
  Size jobDimensions() const override;
  int jobTileProgression() const override;
  void onRow(int& row, int& rows) const override;
  void getNextRow(DataBuffer& row) override;
  Size size() const override;
  DataModel const* dataModel() const override;
  bool isValid() const override;
  int rowsRemaining() override;

 protected:
  enum Walk : std::uint8_t { FirstToLast, LastToFirst };

  TiledRowComposer(TiledImage const* image, Size const& size, Offset const& offset,
                   TileStrip::Direction direction, Walk walk, bool mirrored);

 private:
  void registerOnce();
  void pageInTiles();
  void moveOn();

  TiledImage const* const image_;
  std::shared_ptr<void> const reading_;
  Walk const walk_;
  // Of the output, whose rows are columns of the image when the strips are.
  std::int32_t const width_;
  std::int32_t const rows_;
  std::int32_t const bytesPerRow_;
  // Rows or columns of the image.
  std::int32_t const firstLine_;
  std::int32_t const lastLine_;
  std::int32_t line_;  // the next one
  std::int32_t delivered_ = 0;
  bool registered_ = false;
  std::unique_ptr<RowStitcher> const stitcher_;
  TileStrip strip_;
};

}  // namespace Orvi
