/*
 * Plays the decoding library for the ECW tests, with a file that is simply the bytes of a
 * StandInFile. A caller starts the library, opens a view, may ask for its info, sets a region with
 * a size and bands, reads lines from top to bottom and closes the view. Calls out of this order or
 * with unfit arguments abort the process, while failures that a test wants are returned as numbers
 * taken from the file.
 */
#include "tests/formats/ECW/StandInLibrary.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

// It aborts where the real one would crash, go to the network or deliver wrong pixels.

namespace {

using U32 = std::uint32_t;

// One open file with its current region. The info block lives inside it, so a pointer to that
// block ends with the view.
struct View {
  std::string path;
  StandInFile file;
  alignas(double) std::uint8_t info[88] = {};
  std::vector<U32> bands = {};  // empty: not set
  U32 left = 0, top = 0, columns = 0, rows = 0, width = 0, height = 0, line = 0;

  template <typename T>
  void put(int offset, T value) {
    // Copying bytes works for any offset and type, but the value must fit into the 88 bytes.
    std::memcpy(info + offset, &value, sizeof value);
  }
  /// Calls `use(x, place of the band, sample)`.
  template <typename Use>
  std::int32_t readLine(Use use) {
    if (bands.empty() || line >= height) std::abort();
    // Whole-number division picks the sample: with left 10 and 10 columns shown as 5, x = 4 gives
    // 10 + 4 * 10 / 5 = 18.
    for (U32 x = 0; x < width; ++x)
      for (U32 i = 0; i < bands.size(); ++i)
        use(x, i,
            StandInFile::sampleAt(left + x * columns / width, top + line * rows / height,
                                  bands[i]));
    // The line counts as read even when it fails. With failingLine 0 the first call fills its row
    // and returns 1.
    return line++ == file.failingLine;
  }
};

StandInFile contentsOf(std::string const& path) {
  StandInFile contents;
  std::FILE* const file = std::fopen(path.c_str(), "rb");
  if (!file || std::fread(&contents, sizeof contents, 1, file) != 1) std::abort();
  std::fclose(file);
  return contents;
}

}  // namespace

extern "C" {

StandInCounts standInCounts;

void NCSecwInit() { ++standInCounts.starts; }

std::int32_t NCScbmOpenFileView_ECW(char* path, View** view, void* callback) {
  if (standInCounts.starts == 0 || path[0] != '/' || callback) std::abort();
  StandInFile const file = contentsOf(path);
  if (file.start[0] != 0x65 || file.start[1] > 2 || file.coding != 4 ||
      file.blockWidth == 0 || file.blockHeight == 0)
    std::abort();
  // A refused file gives no view and isn't counted as opened, so there is nothing to close.
  if (file.openAnswer != 0) return file.openAnswer;
  ++standInCounts.opened;
  *view = new View{path, file};
  return 0;
}

std::int32_t NCScbmGetViewFileInfoEx_ECW(View* view, void** info) {
  view->put(0, view->file.width);
  view->put(4, view->file.height);
  view->put(8, view->file.bands);
  view->put(12, std::int32_t{view->file.units});
  view->put(16, 2.0);
  // Negative because rows go down from the top edge at 900.
  view->put(24, -3.0);
  view->put(32, 500.0);
  view->put(40, 900.0);
  view->put<char const*>(48, view->file.hasNames ? "WGS84" : nullptr);
  view->put<char const*>(56, view->file.hasNames ? "GEODETIC" : nullptr);
  view->put(64, 33.0);
  *info = view->info;
  return 0;
}

std::int32_t NCScbmSetFileViewEx_ECW(View* view, U32 numBands, U32* bands, U32 left,
                                     U32 top, U32 right, U32 bottom, U32 width,
                                     U32 height, double, double, double, double) {
  // Fails hard if the file was removed after opening.
  contentsOf(view->path);  // it reads by name, whenever it likes
  *view = {view->path,       view->file,       {},    {},    left, top,
           right - left + 1, bottom - top + 1, width, height};
  // Enlarging is refused, and the bands stay unset, so a later read aborts.
  if (width > view->columns || height > view->rows) return 34;
  if (view->file.setAnswer == 0) view->bands.assign(bands, bands + numBands);
  return view->file.setAnswer;
}

std::int32_t NCScbmReadViewLineRGB_ECW(View* view, std::uint8_t* row) {
  return view->readLine(
      [row](U32 x, U32 i, std::uint8_t sample) { row[3 * x + i] = sample; });
}

#ifndef ECW_INCOMPLETE
std::int32_t NCScbmReadViewLineBIL_ECW(View* view, std::uint8_t** rows) {
  return view->readLine(
      [rows](U32 x, U32 i, std::uint8_t sample) { rows[i][x] = sample; });
}
#endif

std::int32_t NCScbmCloseFileViewEx_ECW(View* view, int freeCache) {
  if (freeCache != 1) std::abort();
  ++standInCounts.closed;
  delete view;
  return 0;
}
}
