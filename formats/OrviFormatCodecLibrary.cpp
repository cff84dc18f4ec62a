/*
 * Keeps the list of built-in image codecs and creates them when they are needed. The entries that
 * are available are copied into a table of slots, and a position is an index into that table.
 * Codecs loaded through a position belong to their slot until they are unloaded, whereas
 * createImageFormatCodec makes an object outside the table. Table, count and encoding setting are
 * shared by these functions without a lock, so callers must keep the calls from overlapping.
 */
#include "formats/OrviFormatCodecLibrary.h"

#include <geo_normalize.h>

#include <algorithm>
#include <type_traits>

#include "core/session/ORVISession.h"
#include "formats/AAIGrid/AAIGridFormatCodec.h"
#include "formats/BAIGrid/BAIGridFormatCodec.h"
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/CALS/CalsFormatCodec.h"
#include "formats/common/text/OrviResourceFinder.h"
#include "formats/DDS/DDSFormatCodec.h"
#include "formats/DEM/DemFormatCodec.h"
#include "formats/DOQ/DoqFormatCodec.h"
#include "formats/DTED/DtedFormatCodec.h"
#include "formats/ECW/EcwFormatCodec.h"
#include "formats/FAST/FASTFormatCodec.h"
#include "formats/FLIC/FlicFormatCodec.h"
#include "formats/GIF/GifFormatCodec.h"
#include "formats/HDR/HDRFormatCodec.h"
#include "formats/IG4/Ig4FormatCodec.h"
#include "formats/JFIF/JfifFormatCodec.h"
#include "formats/JPEG2000/Jpeg2000FormatCodec.h"
#include "formats/NITF/NITFFormatCodec.h"
#include "formats/OpenEXR/EXRFormatCodec.h"
#include "formats/PCX/PcxFormatCodec.h"
#include "formats/PICT/PictFormatCodec.h"
#include "formats/PNG/PngFormatCodec.h"
#include "formats/PSD/PsdFormatCodec.h"
#include "formats/QBTIFF/QBTiffFormatCodec.h"
#include "formats/RLC/RlcFormatCodec.h"
#include "formats/SPOT/DidorezFormatCodec.h"
#include "formats/Targa/TargaFormatCodec.h"
#include "formats/TIFF/TiffFormatCodec.h"

using Orvi::FormatCodecApiVersionInterface;
using Orvi::ImageFormatCodec;

namespace {

using Library = OrviFormatCodecLibrary;

struct BuiltIn {
  Library::AvailableFormats format;
  ImageFormatCodec* (*create)(int patentedEncoding);
  FormatCodecApiVersionInterface const* (*version)();
};

// Gives all codecs the same function type, so that one table can hold them. The setting reaches
// only those that can be constructed from an int.
template <typename Codec>
ImageFormatCodec* create(int patentedEncoding) {
  if constexpr (std::is_constructible_v<Codec, int>)
    return new Codec(patentedEncoding);
  else
    return new Codec;
}

/// In the order in which they are asked about a file.
constexpr BuiltIn builtInCodecs[] = {
    {Library::Bmp, create<BmpFormatCodec>, bmpApiVersion},
    {Library::Tiff, create<TiffFormatCodec>, tiffApiVersion},
    {Library::Cals, create<CalsFormatCodec>, calsApiVersion},
    {Library::Didorez, create<DidorezFormatCodec>, didorezApiVersion},
    {Library::Ig4, create<Ig4FormatCodec>, ig4ApiVersion},
    {Library::Pict, create<PictFormatCodec>, pictApiVersion},
    {Library::Rlc, create<RlcFormatCodec>, rlcApiVersion},
    {Library::Targa, create<TargaFormatCodec>, targaApiVersion},
    {Library::Png, create<PngFormatCodec>, pngApiVersion},
    {Library::Jfif, create<JfifFormatCodec>, jfifApiVersion},
    {Library::Pcx, create<PcxFormatCodec>, pcxApiVersion},
    {Library::Flic, create<FlicFormatCodec>, FlicApiVersion},
    {Library::Gif, create<GifFormatCodec>, GifApiVersion},
    {Library::QBTiff, create<QBTiffFormatCodec>, QBTiffApiVersion},
    {Library::AAIGrid, create<AAIGridFormatCodec>, aaigridApiVersion},
    {Library::BAIGrid, create<BAIGridFormatCodec>, baigridApiVersion},
    {Library::DDS, create<DDSFormatCodec>, ddsApiVersion},
    {Library::Dem, create<DemFormatCodec>, demApiVersion},
    {Library::Doq, create<DoqFormatCodec>, doqApiVersion},
    {Library::Dted, create<DtedFormatCodec>, dtedApiVersion},
    {Library::Ecw, create<EcwFormatCodec>, ecwApiVersion},
    {Library::EXR, create<EXRFormatCodec>, exrApiVersion},
    {Library::FAST, create<FASTFormatCodec>, fastApiVersion},
    {Library::HDR, create<HDRFormatCodec>, hdrApiVersion},
    {Library::Jpeg2000, create<Jpeg2000FormatCodec>, jpeg2000ApiVersion},
    {Library::NITF, create<NITFFormatCodec>, NITFApiVersion},
    {Library::Psd, create<PsdFormatCodec>, psdApiVersion},
};

// The codec is null until it is first loaded; the slot owns it from then on.
struct Slot {
  BuiltIn const* builtIn = nullptr;
  ImageFormatCodec* codec = nullptr;
};

// Constant-initialised: the table is built while the library is loaded.
constinit Slot table[std::size(builtInCodecs)] = {};
constinit int codecCount = -1;  // before the table is built
// At 0 GIF is unavailable; 1 and 2 differ only in what the codecs are told.
constinit int patentedEncoding = 2;

bool isAvailable(BuiltIn const& builtIn) {
  return builtIn.format != Library::Gif || patentedEncoding > 0;
}

// Searches the full list by the current setting, so it works before the table is built.
BuiltIn const* findBuiltIn(Library::AvailableFormats format) {
  auto const found = std::ranges::find(builtInCodecs, format, &BuiltIn::format);
  return found != std::end(builtInCodecs) && isAvailable(*found) ? found : nullptr;
}

// Before the table is built the count is -1, so no position is valid.
bool isPosition(int position) { return position >= 0 && position < codecCount; }

}  // namespace

// Loads every codec, but only if this call is the one that builds the table. After
// numberOfCodecsDelayedInit it just returns the count.
int OrviFormatCodecLibrary::numberOfCodecs() {
  if (codecCount < 0)
    for (int i = 0, count = numberOfCodecsDelayedInit(); i < count; ++i)
      loadFormatCodec(i);
  return codecCount;
}

int OrviFormatCodecLibrary::numberOfCodecsDelayedInit() {
  if (codecCount >= 0) return codecCount;
  // Must be 0 before the loop, which uses it as the next free index. Unavailable formats leave no
  // gap: without GIF, QBTiff moves from position 13 to 12, so look positions up instead of keeping
  // them as constants.
  codecCount = 0;
  for (BuiltIn const& builtIn : builtInCodecs)
    if (isAvailable(builtIn)) table[codecCount++] = {&builtIn, nullptr};
  return codecCount;
}

// Gives -1 before the table is built and for a format left out of it. Check for that before
// unloading, since unloadFormatCodec takes -1 to mean all.
int OrviFormatCodecLibrary::getFormatPosition(AvailableFormats format) {
  for (int i = 0; i < codecCount; ++i)
    if (table[i].builtIn->format == format) return i;
  return -1;
}

ImageFormatCodec* OrviFormatCodecLibrary::getFormatCodec(AvailableFormats format) {
  return loadFormatCodec(getFormatPosition(format));
}

ImageFormatCodec* OrviFormatCodecLibrary::loadFormatCodec(int position) {
  if (!isPosition(position)) return nullptr;
  Slot& slot = table[position];
  // Created once, with the setting of that moment; later calls return the same object.
  if (!slot.codec) slot.codec = slot.builtIn->create(patentedEncoding);
  return slot.codec;
}

void OrviFormatCodecLibrary::unloadFormatCodec(int position) {
  if (position == -1) {
    for (int i = 0; i < codecCount; ++i) unloadFormatCodec(i);
    // Comes after the loop, whose calls need the count to accept their positions. The next count
    // then builds the table anew, by the setting in force at that time.
    codecCount = -1;
    return;
  }
  if (!isPosition(position)) return;
  Slot& slot = table[position];
  if (!slot.codec) return;
  // The session must let go of the codec while it still exists.
  if (Orvi::gpSession) Orvi::gpSession->unregisterFormatCodec(*slot.codec);
  // Releases the tables that libgeotiff keeps in memory after reading its CSV files.
  if (slot.builtIn->format == Tiff) GTIFDeaccessCSV();
  delete slot.codec;
  slot.codec = nullptr;
}

// Each call makes a new object that no slot knows, so unloadFormatCodec will not delete it.
ImageFormatCodec* OrviFormatCodecLibrary::createImageFormatCodec(
    AvailableFormats format) {
  BuiltIn const* const builtIn = findBuiltIn(format);
  return builtIn ? builtIn->create(patentedEncoding) : nullptr;
}

// Needs the table, unlike the search by format below; neither creates a codec.
FormatCodecApiVersionInterface const* OrviFormatCodecLibrary::getFormatCodecApiVersion(
    int position) {
  return isPosition(position) ? table[position].builtIn->version() : nullptr;
}

FormatCodecApiVersionInterface const* OrviFormatCodecLibrary::findFormatCodecApiVersion(
    AvailableFormats format) {
  BuiltIn const* const builtIn = findBuiltIn(format);
  return builtIn ? builtIn->version() : nullptr;
}

void OrviFormatCodecLibrary::setResourceFileName(wchar_t const* path) {
  OrviResourceFinder::setResourceFilePath(path);
}

void OrviFormatCodecLibrary::setPatentedEncodingSupportEnabled(bool enabled,
                                                               bool encoding) {
  // Without `enabled` the other flag doesn't count. A table already built keeps or lacks GIF until
  // everything is unloaded and it is built again, and loaded codecs keep the number they were
  // given; the functions that search by format without the table follow at once.
  patentedEncoding = enabled ? encoding ? 2 : 1 : 0;
}

void OrviFormatCodecLibrary::registerPropertyStringProvider(
    Orvi::PropertyStringProviderInterface const* provider) {
  OrviResourceFinder::registerPropertyStringProvider(provider);
}
