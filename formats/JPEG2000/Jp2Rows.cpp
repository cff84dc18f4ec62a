/*
 * Serves single rows of a window out of decoded blocks. copyRow takes a row from the blocks in
 * row_ as long as rowArea_ holds it; otherwise gatherRow lines up others from left to right
 * through blockAt. That looks for a known block first, then plans the wanted area and more ahead
 * of it, makes room, decodes on several threads and files the results in the shared store or in
 * passed_. setWindow has to come before any row, since the strips are sized by its window and
 * bands.
 */
#include "formats/JPEG2000/Jp2Rows.h"

#include <algorithm>
#include <atomic>
#include <exception>

#include "formats/common/CodecSupport.h"
#include "formats/JPEG2000/Jp2Cores.h"
#include "formats/JPEG2000/Jp2TileDecoder.h"

namespace {

// README.md in this folder has the reasons for all that is decided here, and what was
// tried and was worse.

constexpr std::int64_t mostTileSamples = 16 << 20;
// Divided by stripRows, this also bounds the width of a strip: 32768 samples, so at a depth of 3
// at most 10922 columns, of which stripOf uses 10240.
constexpr std::int64_t mostStripSamples = 8 << 20;
constexpr std::int64_t leastStripPixels = 1 << 20;
/// Strips begin and end at multiples of these.
constexpr std::int64_t stripRows = 256;
constexpr std::int64_t stripColumns = 1024;

constexpr std::int64_t keptBytes = 160 << 20;
constexpr std::int64_t mostRowBytes = 256 << 20;  // of the blocks across an image
constexpr std::int64_t passedBytes = 16 << 20;

constexpr std::int64_t mostSamplesAtOnce = 24 << 20;
constexpr std::int64_t mostCoreSamples = 3 << 20;
constexpr std::int64_t leastSamplesAhead = 8 << 20;
constexpr std::int64_t leastThreadSamples = 1 << 17;
constexpr int mostPlanned = 128;

std::int64_t roundDown(std::int64_t value, std::int64_t step) {
  return value / step * step;
}

std::int64_t roundUp(std::int64_t value, std::int64_t step) {
  return roundDown(value + step - 1, step);
}

}  // namespace

Jp2Rows::Jp2Rows(Jp2CodeStream const& codeStream,
                 std::vector<Jp2Boxes::Band> const& bands, bool isYcc, Jp2Samples samples)
    : codeStream_(codeStream), decoder_(codeStream, bands, isYcc, samples) {}

// Here and not in the header, where Jp2TileDecoder is incomplete and unique_ptr couldn't delete
// it.
Jp2Rows::~Jp2Rows() = default;

void Jp2Rows::setWindow(std::span<int const> bands, int reduction, Jp2Rect const& area) {
  decoder_.chooseBands({bands.begin(), bands.end()});
  reduction_ = reduction;
  window_ = area;
  touchesOthers_ = Jp2BlockStore::get().setWindow({&codeStream_, reduction, area});
  row_.clear();
  rowArea_ = {};
  ahead_.clear();
  passed_.clear();
}

// Blocks can be wider than the window. With one from column 768 on and a window from 1000 on, the
// copy starts 232 samples into the block's row and at the start of `line`.
void Jp2Rows::copyRow(std::int64_t y, int band, std::uint8_t* line) {
  if (y < rowArea_.top || y >= rowArea_.bottom) gatherRow(y);
  for (Block const& block : row_) {
    Jp2Rect const part = block->area.within(window_);
    std::copy_n(block->row(y, band) + (part.left - block->area.left), part.width(),
                line + (part.left - window_.left));
  }
}

void Jp2Rows::gatherRow(std::int64_t y) {
  // Emptied first: if blockAt throws, no rowArea_ is left that would vouch for half a row, and the
  // next call tries again.
  row_.clear();
  rowArea_ = {};
  Jp2Rect common = window_;
  for (std::int64_t x = window_.left; x < window_.right; x = row_.back()->area.right) {
    row_.push_back(blockAt(x, y));
    common = common.within(row_.back()->area);
  }
  // Good for the rows that these blocks share: one down to 256 beside one down to 512 gives 256.
  // The sides come from the window, since blocks side by side have no columns in common.
  rowArea_ = {window_.left, common.top, window_.right, common.bottom};
  ahead_.reach(y);
}

// The first task is the wanted one, and of the tasks' failures only its own is thrown. A tile that
// failed before is decoded alone, on one core.
Jp2Rows::Block Jp2Rows::blockAt(std::int64_t x, std::int64_t y) {
  if (Block known = knownAt(x, y)) return known;
  std::vector<Task> tasks;
  tasks.push_back(taskAt(x, y));
  Jp2BlockStore& store = Jp2BlockStore::get();
  int const cores = store.hasFailed(tasks.front().tile) ? 1 : Jp2Cores::available();
  if (cores > 1) planAhead(tasks, y, cores);
  bool const isKept = makeRoom(tasks, y);
  decode(tasks, cores);
  for (Task const& task : tasks) {
    // A task that nobody started has neither a block nor a failure, and leaves the mark of its
    // tile as it is.
    if (task.block || task.hasFailed) store.setFailed(task.tile, task.hasFailed);
    if (!task.block) continue;
    if (!isKept) {
      passed_.push_back(task.block);
      continue;
    }
    store.add(task.tile, task.block);
    if (task.area.top > y) ahead_.add(task.block);
  }
  if (tasks.front().block) return tasks.front().block;
  ahead_.reach(y);  // the host can go on with the next row
  if (tasks.front().failure) std::rethrow_exception(tasks.front().failure);
  CodecSupport::failCorrupt();
}

Jp2BlockStore::Tile Jp2Rows::tileAt(std::int64_t x, std::int64_t y) const {
  return {&codeStream_, reduction_, codeStream_.tileAt(x << reduction_, y << reduction_)};
}

Jp2Rect Jp2Rows::areaOf(Jp2BlockStore::Tile const& tile) const {
  return codeStream_.areaOf(tile.number).reduced(reduction_);
}

Jp2Rows::Block Jp2Rows::knownAt(std::int64_t x, std::int64_t y) const {
  Jp2Rect const point{x, y, x + 1, y + 1};
  if (Block known = Jp2BlockStore::get().find(tileAt(x, y), point, decoder_.bands()))
    return known;
  for (Block const& passed : passed_)
    if (passed->covers(point, decoder_.bands())) return passed;
  return ahead_.find(point, decoder_.bands());
}

Jp2Rows::Task Jp2Rows::taskAt(std::int64_t x, std::int64_t y) const {
  Jp2BlockStore& store = Jp2BlockStore::get();
  Jp2BlockStore::Tile const tile = tileAt(x, y);
  Jp2Rect const whole = areaOf(tile);
  if (codeStream_.isHighThroughput()) return {tile, whole, whole};
  Jp2Rect const strip = stripOf(tile, whole, x, y);
  // Nothing else of the strip may ever be asked for.
  Task task{tile, strip, strip.within(window_)};
  // The whole strip is decoded once twice the wanted part and what was decoded before add up to
  // it. If it is a whole tile of 1000000 pixels and the window wants 300000, that takes 200000
  // earlier ones, as they count double: 600000 + 400000.
  std::int64_t const parts = store.pixelsDecoded(tile, strip) * (strip == whole ? 2 : 1);
  if (touchesOthers_ || 2 * task.area.size() + parts >= strip.size()) {
    task.claim = store.claim(tile, strip);
    // Without the claim only the window's part is decoded here, and planAhead leaves such a task
    // out.
    task.isClaimedByOthers = !task.claim;
    if (task.claim) task.area = strip;
  }
  return task;
}

/// The rest of that row of tiles, then what lies below, as far as the host has read by
/// now.
void Jp2Rows::planAhead(std::vector<Task>& tasks, std::int64_t y, int cores) const {
  std::int64_t const depth = decoder_.depth();
  std::int64_t const most = std::min(mostSamplesAtOnce, cores * mostCoreSamples);
  std::int64_t const read = (y - window_.top) * window_.width() * depth;
  // What lies below may cost as much as the host has read, or leastSamplesAhead if that is more,
  // but not more than the share.
  std::int64_t ahead = std::min(std::max(leastSamplesAhead, read), Jp2Ahead::share());
  std::int64_t samples = tasks.front().area.size() * depth;
  std::int64_t x = tasks.front().area.right;
  Jp2Rect row = areaOf(tasks.front().tile);
  // The next strip of a large tile needs the same decoder.
  bool const endsRow = tasks.front().strip.bottom == row.bottom;
  std::int64_t const firstRow = y;
  for (int i = 0; i < mostPlanned; ++i) {
    if (x >= window_.right) {
      if (!endsRow || row.bottom >= window_.bottom) return;
      x = window_.left;
      y = row.bottom;
      row = areaOf(tileAt(x, y));
    }
    if (Block const known = knownAt(x, y)) {
      x = known->area.right;
      continue;
    }
    Task task = taskAt(x, y);
    x = task.area.right;
    // OpenJPEG would go through all of a tile for each of its parts.
    if (task.isClaimedByOthers || task.tile == tasks.back().tile ||
        Jp2BlockStore::get().hasFailed(task.tile))
      continue;
    std::int64_t const more = task.area.size() * depth;
    samples += more;
    // Only what lies below the first row is charged to it; the rest of that row just has to fit
    // into `most`.
    if (y != firstRow) ahead -= more;
    if (samples > most || ahead < 0) return;
    tasks.push_back(std::move(task));
  }
}

/// Before anything is decoded. Answers whether it is kept for other windows.
bool Jp2Rows::makeRoom(std::vector<Task> const& tasks, std::int64_t y) {
  // A row of them across the image serves hosts that read it square by square.
  Jp2Rect const image = codeStream_.image().reduced(reduction_);
  Jp2Rect const strip = tasks.front().strip;
  std::int64_t const room =
      std::clamp(bytesOf({image.left, strip.top, image.right, strip.bottom}), keptBytes,
                 mostRowBytes);
  if (bytesOf(window_) <= room) {
    std::int64_t bytes = 0;
    for (Task const& task : tasks) bytes += bytesOf(task.area);
    Jp2BlockStore::get().shrinkTo(room - bytes);
    return true;
  }
  std::int64_t bytes = 0;
  for (Block const& passed : passed_) bytes += passed->bytes();
  // The oldest go first, and only while more than passedBytes are held. `bottom` is exclusive, so
  // a block with row y stays.
  std::erase_if(passed_, [&](Block const& passed) {
    bool const goes = bytes > passedBytes && passed->area.bottom <= y;
    if (goes) bytes -= passed->bytes();
    return goes;
  });
  return false;
}

void Jp2Rows::decode(std::vector<Task>& tasks, int mostCores) {
  std::int64_t samples = 0, useful = 0;
  for (Task const& task : tasks) {
    std::int64_t const own = task.area.size() * decoder_.depth();
    samples += own;
    useful += OpenJpeg::worthwhileThreads(own);
  }
  if (tasks.front().strip != areaOf(tasks.front().tile))
    Jp2TileDecoder::keepFreedMemory();
  int const count = static_cast<int>(tasks.size());
  Jp2Cores const cores(
      std::min<std::int64_t>({useful, samples / leastThreadSamples, mostCores}));
  int const threads = std::max(1, cores.number() / count);

  // It catches everything, since it also runs for the helpers; the failure waits in its task for
  // blockAt.
  auto const run = [&](Task& task, std::unique_ptr<Jp2TileDecoder>& tileDecoder) {
    try {
      task.block = decoder_.decode(task.tile, task.area, threads, tileDecoder);
    } catch (...) {
      task.failure = std::current_exception();
    }
    task.hasFailed = !task.block;
  };
  // Starts at 1 because this thread decodes the first task itself, with the decoder kept from the
  // last call. The counter hands each other task to one thread.
  std::atomic<std::size_t> next = 1;
  auto const runOthers = [&] {
    for (std::size_t i = next++; i < tasks.size(); i = next++) {
      std::unique_ptr<Jp2TileDecoder> tileDecoder;
      run(tasks[i], tileDecoder);
    }
  };
  Jp2Helpers const helpers(std::min(cores.number(), count) - 1, runOthers);
  run(tasks.front(), tileDecoder_);
  // Without help, what is cheap is still worth its plan.
  if (!helpers.areNone() || samples < 2 * leastThreadSamples) runOthers();
}

Jp2Rect Jp2Rows::stripOf(Jp2BlockStore::Tile const& tile, Jp2Rect const& whole,
                         std::int64_t x, std::int64_t y) const {
  std::int64_t const depth = decoder_.depth();
  // So many rows that all bands of the window's width fit into mostRowBytes: 4473 for 20000
  // columns and 3 bands. Neither may be 0.
  std::int64_t const mostRows = std::max<std::int64_t>(
      1, mostRowBytes / (window_.width() * std::ssize(decoder_.bands())));
  if (whole.size() <= mostTileSamples / depth && whole.height() <= mostRows) return whole;

  std::int64_t const mostColumns = mostStripSamples / stripRows / depth;
  std::int64_t const stepX = std::min(stripColumns, mostColumns);
  std::int64_t const stepY = std::min(stripRows, mostRows);
  Jp2Rect strip{roundDown(x, stepX), roundDown(y, stepY)};
  strip.right = std::min({whole.right, roundUp(window_.right, stepX),
                          strip.left + roundDown(mostColumns, stepX)});
  // A strip of 4096 columns at a depth of 3 has room for 682 rows, rounded down to 512. The limit
  // on columns leaves at least one step.
  std::int64_t const rows =
      roundDown(std::min(mostRows, mostStripSamples / depth / strip.width()), stepY);
  std::int64_t const least = std::min(rows, leastStripPixels / strip.width());
  strip.bottom = std::min(roundUp(std::max(window_.bottom, strip.top + least), stepY),
                          strip.top + rows);
  strip = strip.within(whole);

  // Who reads upwards has what lies below, and wants what lies above.
  auto const knownWith = [&](std::int64_t row) {
    return Jp2BlockStore::get().find(tile, {strip.left, row, strip.right, row + 1},
                                     decoder_.bands());
  };
  // With y at 700, a strip from 512 to 1024 and a known block from 768 on, the strip ends at 768.
  // If row 511 is unknown and `least` is 512, it begins at 256, unless the tile begins later.
  if (Block const below = knownWith(strip.bottom - 1)) {
    // Another thread can have added it a moment ago, with the row that is wanted.
    strip.bottom = std::max(below->area.top, y + 1);
    if (!knownWith(strip.top - 1))
      strip.top =
          std::clamp(roundDown(strip.bottom - least, stepY), whole.top, strip.top);
  }
  return strip;
}

std::int64_t Jp2Rows::bytesOf(Jp2Rect const& area) const {
  return area.width() * area.height() * std::ssize(decoder_.bands());
}
