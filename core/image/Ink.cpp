/*
 * Decides whether dark or light bits are the drawing in a bitonal image, by counting bits in
 * samples from a grid of fields. inkFor is the way in for an image: it settles on dark ink where
 * bits don't become fewer, asks a tiled image for its own answer, and has inkOf count the rows of
 * others.
 */
#include "core/image/Ink.h"

#include <algorithm>
#include <bit>
#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/base/ORVIException.h"
#include "core/image/rows/RowComposer.h"
#include "core/image/TiledImage.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

namespace {

constexpr int fields = 8;
/// More rows of a field tell nothing new.
constexpr int mostRows = 64;

/// The middle half of a field along one axis, at least a pixel.
struct Middle {
  // For a length of 320, field 0 covers 10 to 29 and field 1 covers 50 to 69. A length of 8 gives
  // field 0 just pixel 0.
  Middle(int field, int length)
      : first(int(std::int64_t(length) * (4 * field + 1) / (4 * fields))),
        end(std::max(first + 1,
                     int(std::int64_t(length) * (4 * field + 3) / (4 * fields)))) {}
  int first, end;
};

}  // namespace

int bitOf(Ink ink, BitonalModel const& model) {
  int dark = model.darkerBit().value_or(1);
  // With bit 0 clear and bit 1 not, isClear becomes 1, the visible bit; the other way round it
  // becomes 0.
  if (bool const isClear = model.colorOfBit(0).alpha() == 0;
      isClear != (model.colorOfBit(1).alpha() == 0))
    dark = isClear;
  return ink == Ink::Light ? 1 - dark : dark;
}

Ink inkOf(RowProviderInterface& rows) {
  auto const* const model = dynamic_cast<BitonalModel const*>(rows.dataModel());
  if (!model) return Ink::Dark;
  Size const size = rows.size();
  DataBuffer row(rows.bytesPerRow());
  std::vector<unsigned char> sampled(row.numBytes());
  for (int field = 0; field < fields; ++field)
    for (Middle columns(field, size.width); columns.first < columns.end; ++columns.first)
      sampled[columns.first / 8] |= 0x80 >> columns.first % 8;

  auto* const composer = dynamic_cast<RowComposer*>(&rows);
  std::int64_t all = 0, set = 0;
  int y = 0;
  auto const countIn = [&](int field) {
    Middle lines(field, size.height);
    // Takes the 64 rows in the centre: of 3200 rows, field 0 spans 100 to 299 and counts 168 to
    // 231. The bound y keeps fields that overlap in a low image from counting a row twice.
    lines.first = std::max({lines.first, y, (lines.first + lines.end - mostRows) / 2});
    lines.end = std::min(lines.end, lines.first + mostRows);
    for (; y < lines.end; ++y) {
      bool const counts = y >= lines.first;
      if (composer && !counts) {
        composer->skipNextRow();
        continue;
      }
      rows.getNextRow(row);
      for (std::size_t i = 0; counts && i < sampled.size(); ++i) {
        all += std::popcount(sampled[i]);
        set += std::popcount(static_cast<unsigned char>(sampled[i] & row.dataPtr()[i]));
      }
    }
  };
  try {
    for (int field = 0; field < fields; ++field) countIn(field);
  } catch (ORVIException* thrown) {
    // The rest of a damaged scan says nothing. Who reads it is told.
    delete thrown;
  }
  // The rarer bit is the ink if it makes up at most a third: of 900 samples, 300 dark ones mean
  // Dark, 600 Light, 450 None. No samples at all give Dark.
  std::int64_t const dark = bitOf(Ink::Dark, *model) ? set : all - set;
  if (3 * dark <= all) return Ink::Dark;
  return 3 * (all - dark) <= all ? Ink::Light : Ink::None;
}

bool hasInk(DataModel const& model, Size const& from, Size const& to) {
  return model.dataModelType() == DataModelAttributes::TypeBitonal &&
         (to.width < from.width || to.height < from.height);
}

Ink inkFor(ImageRep const& image, Size const& from, Size const& to) {
  if (!hasInk(*image.dataModel(), from, to)) return Ink::Dark;
  if (auto const* const tiled = dynamic_cast<TiledImage const*>(&image))
    return tiled->ink();
  std::unique_ptr<RowProviderInterface> const rows(
      image.read(image.size(), Offset(0, 0)));
  return inkOf(*rows);
}

}  // namespace Orvi
