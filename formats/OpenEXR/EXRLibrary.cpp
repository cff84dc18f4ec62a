#include "formats/OpenEXR/EXRLibrary.h"

#include <ImfAttribute.h>
#include <ImfChannelList.h>
#include <ImfHeader.h>
#include <ImfStdIO.h>
#include <ImfThreading.h>
#include <ImfVersion.h>
#include <ImfXdr.h>
#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <climits>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <thread>

using CodecSupport::failCorrupt;

namespace EXR {

namespace {

constexpr int widestPixelBytes = 16;  // as delivered
/// The library keeps a few copies of a tile or of a block of lines.
constexpr double usualChunkBytes = 128 << 20;

/// Passes the attributes of a header the way the library will, which trusts their sizes.
void skipAttributes(Imf::IStream& stream, int version, std::int64_t fileBytes) {
  using Imf::Xdr::read;
  while (true) {
    char name[Imf::Name::SIZE + 1] = {}, type[Imf::Name::SIZE + 1] = {};
    int size = 0;
    read<Imf::StreamIO>(stream, Imf::Name::MAX_LENGTH, name);
    if (name[0] == 0) return;
    read<Imf::StreamIO>(stream, Imf::Name::MAX_LENGTH, type);
    read<Imf::StreamIO>(stream, size);
    if (size < 0 || size > fileBytes) failCorrupt();
    if (Imf::Attribute::knownType(type))
      std::unique_ptr<Imf::Attribute>(Imf::Attribute::newAttribute(type))
          ->readValueFrom(stream, size, version);
    else
      stream.seekg(stream.tellg() + size);
  }
}

int linesPerChunk(Imf::Compression compression) {
  return compression == Imf::DWAB_COMPRESSION ? 256 : 32;  // at most
}

/// How far plain areas shrink beyond run lengths.
int gainOverRunLengths(Imf::Compression compression) {
  bool const isDwa =
      compression == Imf::DWAA_COMPRESSION || compression == Imf::DWAB_COMPRESSION;
  return isDwa ? 130 : 8;
}

bool isPossible(Imf::Header const& header, std::int64_t fileBytes) {
  Imath::Box2i const& window = header.dataWindow();
  std::int64_t const columns = std::int64_t{window.max.x} - window.min.x + 1;
  std::int64_t const rows = std::int64_t{window.max.y} - window.min.y + 1;
  std::int64_t const worth = gainOverRunLengths(header.compression()) * fileBytes;
  if (!CodecSupport::canHold(worth, rows, columns) ||
      columns > INT_MAX / widestPixelBytes)
    return false;

  double pixelBytes = 0;
  for (auto i = header.channels().begin(); i != header.channels().end(); ++i)
    pixelBytes += i.channel().type == Imf::HALF ? 2 : 4;
  pixelBytes = std::max<double>(pixelBytes, widestPixelBytes);
  double chunkColumns = static_cast<double>(columns);
  double chunkRows = linesPerChunk(header.compression());
  double numChunks = rows / chunkRows;
  if (header.hasTileDescription()) {
    Imf::TileDescription const& tile = header.tileDescription();
    if (tile.xSize == 0 || tile.ySize == 0) return false;
    // A row of tiles is read at once.
    chunkColumns = std::max<double>(chunkColumns, tile.xSize);
    chunkRows = tile.ySize;
    numChunks = static_cast<double>(rows * columns) / tile.xSize / tile.ySize;
  }
  // Each chunk has its position in the file.
  return numChunks * sizeof(std::uint64_t) <= fileBytes &&
         chunkColumns * chunkRows * pixelBytes <=
             std::max(usualChunkBytes, 256.0 * worth);
}

void requirePossibleHeaders(std::string const& path, std::int64_t fileBytes) {
  Imf::StdIFStream stream(path.c_str());
  int magic = 0, version = 0;
  Imf::Xdr::read<Imf::StreamIO>(stream, magic);
  Imf::Xdr::read<Imf::StreamIO>(stream, version);
  if (magic != Imf::MAGIC) failCorrupt();
  do {
    Imf::Header header;  // the first one also makes the types of attributes known
    std::uint64_t const start = stream.tellg();
    skipAttributes(stream, version, fileBytes);
    if (stream.tellg() == start + 1) return;  // an empty header follows the last
    stream.seekg(start);
    header.readFrom(stream, version);
    if (!isPossible(header, fileBytes)) failCorrupt();
  } while (Imf::isMultiPart(version));
}

constinit std::atomic<int> visits = 0;
constinit std::atomic<bool> isClosed = false;

void closeLibrary() {
  using namespace std::chrono_literals;
  isClosed = true;
  // A disk that doesn't answer must not keep the process.
  auto const latest = std::chrono::steady_clock::now() + 5s;
  while (visits > 0 && std::chrono::steady_clock::now() < latest)
    std::this_thread::sleep_for(1ms);
}

}  // namespace

void setUpLibrary() {
  [[maybe_unused]] static bool const isSetUp = [] {
    // What is made first goes last.
    Imf::staticInitialize();
    Imf::globalThreadCount();
    // A forked process has none of the threads that were in the library.
    return ::pthread_atfork(nullptr, nullptr, [] { visits = 0; }) == 0 &&
           std::atexit(closeLibrary) == 0;
  }();
}

Visit::Visit() {
  ++visits;
  if (!isClosed) return;
  --visits;
  failCorrupt();
}

Visit::~Visit() { --visits; }

std::unique_ptr<Imf::InputFile> openInputFile(Orvi::FileSpecifier const& file) {
  auto const stream = CodecSupport::openFile(file);
  if (!stream || stream->size() < 1) failCorrupt();
  return guarded([&] {
    requirePossibleHeaders(file.path(), stream->size());
    return std::make_unique<Imf::InputFile>(file.path().c_str());
  });
}

}  // namespace EXR
