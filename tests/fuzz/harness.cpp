// Does with one damaged file what a host does. Built and started by `run`.
//
// An input is the name of a seed (relative to $FUZZ_SEEDS), a line feed, and the bytes
// that stand in for that seed. The other files of the seed's folder lie beside it,
// unchanged.

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/ColorModelInterface.h"
#include "core/model/ConvertModel.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecInclusivePropertySetInterface.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecStringProperty.h"
#include "core/session/ORVISession.h"

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t*, std::size_t, std::size_t);

namespace {

using namespace Orvi;
namespace fs = std::filesystem;
using Property = FormatCodecPropertyInterface;
using Rows = std::unique_ptr<RowProviderInterface>;

constexpr std::int64_t maxPixels = 16 << 20;      // of all frames of an input together
constexpr std::int64_t maxPixelsTwice = 1 << 20;  // that are also compared and written
constexpr int maxFrames = 6;

fs::path seeds, work;
std::vector<std::string> starts;  // the seeds as inputs

void require(bool holds, char const* rule) {
  if (holds) return;
  std::fprintf(stderr, "BROKEN RULE: %s\n", rule);
  std::abort();
}

/// False when the library refuses. Any other kind of exception ends the process, as it
/// would end the README's host.
template <typename Step>
bool attempt(Step step) {
  try {
    step();
    return true;
  } catch (ORVIException* thrown) {
    thrown->getMessage().toUtf8();
    delete thrown;
    return false;
  }
}

/// Pulls the rows and answers a checksum of their pixels. `fill` shows bytes not written.
std::size_t drain(RowProviderInterface* provider, int fill = 0, int limit = INT32_MAX) {
  Rows const rows(provider);
  if (!rows) return 0;
  DataBuffer row(rows->bytesPerRow());
  std::size_t const bytes = std::int64_t{rows->size().width} *
                            DataModel::bitsPerPixel(rows->dataModel()->bitsPerPixel()) /
                            8;
  std::size_t sum = 0;
  while (rows->rowsRemaining() > 0 && limit-- > 0) {
    std::memset(row.dataPtr(), fill, rows->bytesPerRow());
    rows->getNextRow(row);
    sum = sum * 31 +
          std::hash<std::string_view>()({reinterpret_cast<char*>(row.dataPtr()), bytes});
  }
  return sum;
}

void look(Property const* property) {
  if (!property) return;
  delete property->clone();
  property->getName().toUtf8();
  property->getDescription().toUtf8();
  StringBuffer text;
  if (auto* string = dynamic_cast<FormatCodecStringProperty const*>(property))
    string->getValue(text);
  if (auto* place = dynamic_cast<FormatCodecCorrelation const*>(property))
    if (place->hasCoordinateSystemDescription())
      place->getCoordinateSystemDescription(text);
  text.toUtf8();
  text.toWide();
  if (auto* set = dynamic_cast<FormatCodecInclusivePropertySetInterface const*>(property))
    for (int i = 0; i < set->getNumProperties(); ++i) look(set->getProperty(i));
}

void lookAtProperties(FileReadDescriptor const& source) {
  std::unique_ptr<FormatCodecPropertySetIterator> const all(
      source.newPropertySetIterator());
  if (!all) return;
  for (all->start(); !all->endOfList(); all->step()) look(all->openProperty());
  if (all->start(); all->endOfList()) return;
  delete source.getProperty(all->openProperty()->getName());
  delete source.getProperty(all->openProperty()->getIdentifier());
  delete source.getProperty(Property::CorrelationProperty);
}

void write(FileReadDescriptor& source, char const* extension) {
  ImageFormatCodec const* codec = nullptr;
  for (int i = 0; !codec && i < gpSession->numberOfRegisteredCodecs(); ++i)
    if (auto* one = gpSession->getCodecAt(i);
        one->isExtensionMatch(extension) && one->codecCapability() & one->CanWrite)
      codec = one;
  fs::path const folder = work / "out";
  auto const file = FileSpecifier::forPath((folder / "new.").string() + extension);
  fs::create_directory(folder);
  bool written = false;
  attempt([&] {
    Rows rows(source.scaledRead(1.0, Resample::NearestNeighbor));
    auto const fits = [&] {
      return codec->isEncodableImage(*rows->dataModel(), rows->size());
    };
    if (rows && !fits() && dynamic_cast<ColorModelInterface const*>(rows->dataModel()))
      rows.reset(new ConvertModel(rows.release(), true));
    if (!rows || !fits()) return;
    FileWriteDescriptor target(codec);
    target.setFileSpecifier(file);
    target.createImageFrame(*rows->dataModel(), rows->size());
    target.setProperties(&source);
    written = target.writeImageFrame(rows.release()) > 0;
  });
  if (written)
    require(attempt([&] { drain(FileReadDescriptor(file).read()); }),
            "what was written can be read");
  else
    require(fs::is_empty(folder), "a failed write leaves nothing");
  fs::remove_all(folder);
}

void useFrame(FileReadDescriptor& source, std::int64_t& budget) {
  attempt([&] { lookAtProperties(source); });
  Size stored, upright;
  source.getDataSize(stored);
  source.getOrientedSize(upright);
  // Narrow rows cost as much as wider ones.
  std::int64_t const pixels =
      std::int64_t{std::max(stored.width, 64)} * std::max(stored.height, 64);
  if (pixels > budget) {
    if (stored.width <= 1 << 20) attempt([&] { drain(source.read(), 0, 1); });
    return;
  }
  budget -= pixels;

  std::size_t first = 0, second = 0;
  bool const whole = attempt([&] { first = drain(source.read()); });
  auto const part = [](Size all) {
    return Size((all.width + 1) / 2, (all.height + 1) / 2);
  };
  auto const corner = [](Size all) { return Offset(all.width / 3, all.height / 3); };
  auto* const inner = dynamic_cast<FileReadDescriptorImp*>(Internal::getRep(&source));
  if (inner && inner->isSupportedAccessMethod(FileReadDescriptor::SubRegionRows))
    attempt([&] { drain(inner->read(part(stored), corner(stored))); });
  attempt([&] { drain(source.scaledRead(0.13, Resample::NearestNeighbor)); });
  attempt([&] {
    Image const image(source, DataModel::TileAutomatic);
    auto const& rep = *Internal::getRep(&image);
    drain(rep.read(part(rep.size()), corner(rep.size())));
  });
  if (pixels > maxPixelsTwice) return;
  if (whole && attempt([&] { second = drain(source.read(), 255); }))
    require(first == second, "two reads give the same pixels");
  attempt([&] { drain(source.scaledRead(0.4, Resample::Cubic)); });
  write(source, "tif");
  write(source, "bmp");
}

void use(FileSpecifier const& file) {
  FileReadDescriptor::isDecodableFile(file, nullptr);  // never throws
  attempt([&] {
    FileReadDescriptor source(file);
    for (int i = 0; i < std::min(source.numClosureSetFiles(), 16); ++i)
      source.getClosureSetFilename(i);
    std::int64_t budget = maxPixels;
    int const frames = source.numFrames();
    for (int i = 0; i < std::min(frames, maxFrames); ++i)
      attempt([&] {
        if (source.setFrame(i == maxFrames - 1 ? frames - 1 : i))
          useFrame(source, budget);
      });
  });
}

/// The files to open for a seed: itself, and for a side file the images whose names are
/// most like its own.
std::vector<std::string> entries(fs::path const& seed) {
  auto const isImage = [](fs::path const& path) {
    return FileReadDescriptor::isDecodableFile(FileSpecifier::forPath(path.string()),
                                               nullptr) == ImageFormatCodec::Decodable;
  };
  std::string const name = seed.filename();
  std::vector<std::string> found;
  auto best = static_cast<std::ptrdiff_t>(seed.stem().string().size() / 2);
  if (!isImage(seed))
    for (fs::path const& other : fs::directory_iterator(seed.parent_path())) {
      std::string const otherName = other.filename();
      auto const alike = std::ranges::mismatch(name, otherName).in1 - name.begin();
      if (alike < best || !isImage(other)) continue;
      if (alike > best) found.clear();
      best = alike;
      found.push_back(otherName);
    }
  std::ranges::sort(found);
  found.resize(std::min<std::size_t>(found.size(), 3));
  found.push_back(name);
  return found;
}

int numOpenFiles() {
  int count = 0;
  for (int i = 0; i < 32; ++i) count += fcntl(i, F_GETFD) >= 0;
  return count;
}

/// Changes one field of an entry of a TIFF file's first directory; false for other files.
bool mutateTag(std::uint8_t* file, std::size_t size, std::minstd_rand& random) {
  if (size < 8 || (std::memcmp(file, "II*", 4) && std::memcmp(file, "MM\0*", 4)))
    return false;
  auto const place = [&](std::size_t at, int i, int n) {
    return at + (*file == 'I' ? i : n - 1 - i);
  };
  auto const get = [&](std::size_t at, int n) {
    std::size_t value = 0;
    for (int i = 0; i < n; ++i) value |= std::size_t{file[place(at, i, n)]} << 8 * i;
    return value;
  };
  auto const put = [&](std::size_t at, int n, std::uint32_t value) {
    for (int i = 0; i < n; ++i) file[place(at, i, n)] = value >> 8 * i;
  };
  std::size_t const directory = get(4, 4);
  if (directory + 2 > size || get(directory, 2) == 0) return false;
  std::size_t const entry = directory + 2 + random() % get(directory, 2) * 12;
  if (entry + 12 > size) return false;
  constexpr std::uint16_t rare[] = {512,   513,   514,   529,   530,   532,
                                    32995, 32996, 32997, 32998, 33550, 33920,
                                    33922, 34264, 34735, 34736, 34737, 42113};
  std::uint32_t const number =
      random() % 2 ? random() % 18 : (1ull << random() % 33) + random() % 3 - 1;
  switch (random() % 8) {
    case 0:
      put(entry, 2, 254 + random() % 94);
      break;
    case 1:
      put(entry, 2, rare[random() % std::size(rare)]);
      break;
    case 2:
      put(entry + 2, 2, random() % 19);
      break;
    case 3:
      put(entry + 4, 4, number);
      break;
    case 4:
      put(entry + 2, 2, 4);
      [[fallthrough]];
    default:
      put(entry + 8, get(entry + 2, 2) == 3 ? 2 : 4, number);
  }
  return true;
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  seeds = std::getenv("FUZZ_SEEDS");
  work = fs::path(std::getenv("FUZZ_WORK")) / std::to_string(getpid());
  fs::remove_all(work);
  for (auto const& file : fs::recursive_directory_iterator(seeds)) {
    if (!file.is_regular_file() || file.file_size() >= 1 << 20) continue;
    std::ifstream bytes(file.path(), std::ios::binary);
    starts.push_back(file.path().lexically_relative(seeds).string() + '\n');
    starts.back().append(std::istreambuf_iterator<char>(bytes), {});
  }
  gpSession->setTileMemoryLimit(64 * 1024);
  return 0;
}

/// Keeps the name. Headers and directories get more than their share of the changes.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size,
                                               std::size_t maxSize, unsigned int seed) {
  std::minstd_rand random(seed);
  // Left to itself, libFuzzer spends thousands of runs on the offspring of a few seeds.
  if (random() % 6 == 0 && !starts.empty()) {
    auto const pick = [&] { return &starts[random() % starts.size()]; };
    auto const *one = pick(), *other = pick();
    if (other->size() < one->size()) one = other;
    if (one->size() <= maxSize) size = one->copy(reinterpret_cast<char*>(data), maxSize);
  }
  size = std::min(size, maxSize);
  std::size_t const name = std::find(data, data + size, '\n') - data + 1;
  if (name >= size) return size;
  std::size_t const window = std::min<std::size_t>(size - name, 64 << random() % 6);
  int const way = random() % 8;
  if (way < 3 && mutateTag(data + name, size - name, random)) return size;
  if (way > 5) return name + LLVMFuzzerMutate(data + name, size - name, maxSize - name);
  LLVMFuzzerMutate(way == 5 ? data + size - window : data + name, window, window);
  return size;
}

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
  std::string_view bytes(reinterpret_cast<char const*>(data), size);
  std::size_t const end = bytes.find('\n');
  if (end == bytes.npos) return 0;
  fs::path const name = bytes.substr(0, end), seed = seeds / name;
  bytes.remove_prefix(end + 1);
  if (std::error_code error; name.is_absolute() || !fs::is_regular_file(seed, error))
    return 0;

  static auto& known = *new std::map<fs::path, std::vector<std::string>>;
  if (!known.contains(name)) known[name] = entries(seed);
  fs::path const file = work / "in" / name, folder = file.parent_path();
  if (fs::create_directories(folder); !fs::exists(file))
    for (fs::path const& other : fs::directory_iterator(seed.parent_path()))
      if (fs::is_regular_file(other))
        fs::create_hard_link(other, folder / other.filename());
  fs::remove(file);
  std::ofstream(file, std::ios::binary) << bytes;

  fs::current_path(folder);  // references name their files without a folder
  int const openBefore = numOpenFiles();
  if (name.extension() == ".ref")
    use({StringBuffer::fromUtf8(std::string(bytes)), FileSpecifier::ImageReference});
  else
    for (auto const& entry : known[name])
      use(FileSpecifier::forPath((folder / entry).string()));
  // Page files and the database of coordinate systems are opened once and stay open.
  static int kept = 0;
  require((kept += numOpenFiles() - openBefore) <= 4, "files are closed again");

  fs::remove(file);
  fs::create_hard_link(seed, file);
  return 0;
}
