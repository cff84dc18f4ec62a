/*
 * Opens ECW files through a decoding library that is loaded at run time, and hands out their
 * lines. EcwView::open checks the first bytes itself, then loads the library if need be, opens a
 * view in it and copies the file's record. After that, set chooses bands, area and output size,
 * and readRgb or readBands fetch one line a call. One lock for the whole process guards loading,
 * opening, setting and closing, but not the reading of lines.
 */
#include "formats/ECW/EcwView.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <filesystem>
#include <limits>
#include <mutex>
#include <optional>

namespace {

#ifdef __APPLE__
constexpr char const* libraryNames[] = {"libecwj2.dylib", "libecwj2.1.dylib"};
#else
constexpr char const* libraryNames[] = {"libecwj2.so", "libecwj2.so.1"};
#endif

constexpr std::int32_t success = 0;
constexpr std::int32_t seekError = 48;
/// Otherwise a file that was replaced is served as it used to be.
constexpr int freeCache = 1;

/// The start of the library's record; what follows isn't always filled in.
struct StoredInfo {
  // Read in place through a pointer from the library, so the order and widths of these fields must
  // match its own record.
  std::uint32_t width, height;
  std::uint16_t bands;
  std::int32_t units;
  double cellX, cellY;
  double originX, originY;
  char const* datum;
  char const* projection;
};

/// The library crashes when views are opened, set or closed at once.
std::mutex& libraryLock() {
  // Never destroyed, so that a view closed while the process exits still finds it.
  static auto& lock = *new std::mutex;
  return lock;
}

/// The library takes some names to the network, fails on letters outside the locale, and
/// takes names that differ in case for one file.
std::string nameForLibrary([[maybe_unused]] std::string const& path,
                           [[maybe_unused]] int descriptor) {
#ifdef __linux__
  // Leads to the very file that beginsLikeEcw checked, even if the path has come to mean another
  // one since.
  return "/proc/self/fd/" + std::to_string(descriptor);
#else
  std::error_code leavesItEmpty;
  return std::filesystem::absolute(path, leavesItEmpty).string();
#endif
}

}  // namespace

struct EcwView::Library {
  using U32 = std::uint32_t;

  /// Null when it isn't installed. Call it under the lock.
  static Library const* started();
  static std::optional<Library> load(char const* name);

  void (*init)();
  std::int32_t (*open)(char* path, void** view, void* callback);
  std::int32_t (*getInfo)(void* view, StoredInfo** info);
  std::int32_t (*set)(void* view, U32 numBands, U32* bands, U32 left, U32 top, U32 right,
                      U32 bottom, U32 width, U32 height, double, double, double, double);
  std::int32_t (*readRgb)(void* view, std::uint8_t* pixels);
  std::int32_t (*readBands)(void* view, std::uint8_t** lines);
  std::int32_t (*close)(void* view, int freeCache);
};

std::optional<EcwView::Library> EcwView::Library::load(char const* name) {
  void* const module = dlopen(name, RTLD_LAZY | RTLD_LOCAL);
  if (!module) return std::nullopt;
  // Casts each symbol to the type of the member it fills, so those declarations alone fix how the
  // library is called.
  auto const find = [module]<typename Function>(Function& function, char const* symbol) {
    function = reinterpret_cast<Function>(dlsym(module, symbol));
    return function != nullptr;
  };
  Library calls;
  // All seven or nothing: the first missing symbol ends the chain, and the library is let go
  // before the next name gets its turn.
  if (find(calls.init, "NCSecwInit") && find(calls.open, "NCScbmOpenFileView_ECW") &&
      find(calls.getInfo, "NCScbmGetViewFileInfoEx_ECW") &&
      find(calls.set, "NCScbmSetFileViewEx_ECW") &&
      find(calls.readRgb, "NCScbmReadViewLineRGB_ECW") &&
      find(calls.readBands, "NCScbmReadViewLineBIL_ECW") &&
      find(calls.close, "NCScbmCloseFileViewEx_ECW"))
    return calls;
  dlclose(module);
  return std::nullopt;
}

EcwView::Library const* EcwView::Library::started() {
  // Runs once a process, so init is called at most once, and a library installed after a failed
  // search is found only after a restart.
  static std::optional<Library> const library = [] {
    std::optional<Library> found;
    for (char const* const name : libraryNames)
      if (!found) found = load(name);
    if (found) found->init();
    return found;
  }();
  return library ? &*library : nullptr;
}

std::unique_ptr<EcwView> EcwView::open(Orvi::FileSpecifier const& file) {
  if (file.type() != Orvi::FileSpecifier::Path) return nullptr;
  std::string const path = file.path();
  std::unique_ptr<EcwView> view(new EcwView);
  // A pipe without a writer would block.
  view->descriptor_ = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
  // Also catches a failed open, since reading from descriptor -1 fails. Other formats end here
  // without loading the library.
  if (!view->beginsLikeEcw()) return nullptr;
  std::string name = nameForLibrary(path, view->descriptor_);

  // Must be declared after view: on an early return the guard then goes first, and the view's
  // destructor can take the lock again. The other way round it would wait for itself.
  std::lock_guard const guard(libraryLock());
  view->library_ = Library::started();
  void* handle = nullptr;
  if (!view->library_ || view->library_->open(name.data(), &handle, nullptr) != success)
    return nullptr;
  view->handle_ = handle;
  if (!handle || !view->readInfo()) return nullptr;
  return view;
}

EcwView::~EcwView() {
  if (handle_) {
    std::lock_guard const guard(libraryLock());
    library_->close(handle_, freeCache);
  }
  if (descriptor_ >= 0) ::close(descriptor_);
}

bool EcwView::beginsLikeEcw() const {
  // The library crashes on shorter files, other codings, and blocks without a width or
  // height. Later versions it can't read.
  std::array<std::uint8_t, 22> start;
  // A two-byte number is zero only if both bytes are, so the OR needs no byte order.
  return ::pread(descriptor_, start.data(), start.size(), 0) == std::ssize(start) &&
         start[0] == 0x65 && (start[1] == 1 || start[1] == 2) && start[5] == 4 &&
         (start[18] | start[19]) != 0 && (start[20] | start[21]) != 0;
}

bool EcwView::readInfo() {
  // The width may take a quarter of the int range, so that four bytes a pixel still fit: 536870911
  // columns make 2147483644 bytes.
  constexpr std::uint32_t largest = std::numeric_limits<int>::max();
  StoredInfo* stored = nullptr;
  if (library_->getInfo(handle_, &stored) != success || !stored || stored->width == 0 ||
      stored->width > largest / 4 || stored->height == 0 || stored->height > largest)
    return false;
  info_ = {.size = {static_cast<int>(stored->width), static_cast<int>(stored->height)},
           .bands = stored->bands,
           .units = stored->units,
           .cell = {stored->cellX, stored->cellY},
           .upperLeft = {stored->originX, stored->originY},
           .datum = stored->datum ? stored->datum : "",
           .projection = stored->projection ? stored->projection : ""};
  return true;
}

EcwView::Outcome EcwView::set(int bands, int left, int top, int right, int bottom,
                              Orvi::Size output) {
  // Bands count from 0 here: three of them are 0, 1 and 2. The list ends at four, hence the check
  // below.
  std::uint32_t numbers[] = {0, 1, 2, 3};
  if (bands > std::ssize(numbers)) return Outcome::Refused;
  std::lock_guard const guard(libraryLock());
  std::int32_t const answer =
      library_->set(handle_, bands, numbers, left, top, right, bottom, output.width,
                    output.height, left, top, right, bottom);
  if (answer == success) return Outcome::Set;
  return answer == seekError ? Outcome::CutOff : Outcome::Refused;
}

bool EcwView::readRgb(std::uint8_t* pixels) {
  return library_->readRgb(handle_, pixels) == success;
}

bool EcwView::readBands(std::span<std::uint8_t*> lines) {
  return library_->readBands(handle_, lines.data()) == success;
}
