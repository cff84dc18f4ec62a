#include "formats/OrviFormatCodecLibrary.h"

#include <geo_normalize.h>

#include <algorithm>
#include <type_traits>

#include "core/session/ORVISession.h"
#include "formats/BuiltCodecs.h"
#include "formats/common/text/OrviResourceFinder.h"

using Orvi::FormatCodecApiVersionInterface;
using Orvi::ImageFormatCodec;

class AAIGridFormatCodec;
class BAIGridFormatCodec;
class BmpFormatCodec;
class CalsFormatCodec;
class DDSFormatCodec;
class DemFormatCodec;
class DidorezFormatCodec;
class DoqFormatCodec;
class DtedFormatCodec;
class EcwFormatCodec;
class EXRFormatCodec;
class FASTFormatCodec;
class FlicFormatCodec;
class GifFormatCodec;
class HDRFormatCodec;
class Ig4FormatCodec;
class JfifFormatCodec;
class Jpeg2000FormatCodec;
class NITFFormatCodec;
class PcxFormatCodec;
class PictFormatCodec;
class PngFormatCodec;
class PsdFormatCodec;
class QBTiffFormatCodec;
class RlcFormatCodec;
class TargaFormatCodec;
class TiffFormatCodec;

extern "C" {
FormatCodecApiVersionInterface const* aaigridApiVersion();
FormatCodecApiVersionInterface const* baigridApiVersion();
FormatCodecApiVersionInterface const* bmpApiVersion();
FormatCodecApiVersionInterface const* calsApiVersion();
FormatCodecApiVersionInterface const* ddsApiVersion();
FormatCodecApiVersionInterface const* demApiVersion();
FormatCodecApiVersionInterface const* didorezApiVersion();
FormatCodecApiVersionInterface const* doqApiVersion();
FormatCodecApiVersionInterface const* dtedApiVersion();
FormatCodecApiVersionInterface const* ecwApiVersion();
FormatCodecApiVersionInterface const* exrApiVersion();
FormatCodecApiVersionInterface const* fastApiVersion();
FormatCodecApiVersionInterface const* FlicApiVersion();
FormatCodecApiVersionInterface const* GifApiVersion();
FormatCodecApiVersionInterface const* hdrApiVersion();
FormatCodecApiVersionInterface const* ig4ApiVersion();
FormatCodecApiVersionInterface const* jfifApiVersion();
FormatCodecApiVersionInterface const* jpeg2000ApiVersion();
FormatCodecApiVersionInterface const* NITFApiVersion();
FormatCodecApiVersionInterface const* pcxApiVersion();
FormatCodecApiVersionInterface const* pictApiVersion();
FormatCodecApiVersionInterface const* pngApiVersion();
FormatCodecApiVersionInterface const* psdApiVersion();
FormatCodecApiVersionInterface const* QBTiffApiVersion();
FormatCodecApiVersionInterface const* rlcApiVersion();
FormatCodecApiVersionInterface const* targaApiVersion();
FormatCodecApiVersionInterface const* tiffApiVersion();
}

namespace {

using Library = OrviFormatCodecLibrary;

struct BuiltIn {
  Library::AvailableFormats format;
  ImageFormatCodec* (*create)(int patentedEncoding);  // null: no codec yet
  FormatCodecApiVersionInterface const* (*version)();
};

template <typename Codec, FormatCodecApiVersionInterface const* (*version)()>
constexpr BuiltIn builtIn(Library::AvailableFormats format) {
  if constexpr (requires { sizeof(Codec); }) {
    return {format,
            [](int patentedEncoding) -> ImageFormatCodec* {
              if constexpr (std::is_constructible_v<Codec, int>)
                return new Codec(patentedEncoding);
              else
                return new Codec;
            },
            version};
  } else {
    return {format, nullptr, nullptr};
  }
}

/// In the order in which they are asked about a file.
constexpr BuiltIn builtInCodecs[] = {
    builtIn<BmpFormatCodec, bmpApiVersion>(Library::Bmp),
    builtIn<TiffFormatCodec, tiffApiVersion>(Library::Tiff),
    builtIn<CalsFormatCodec, calsApiVersion>(Library::Cals),
    builtIn<DidorezFormatCodec, didorezApiVersion>(Library::Didorez),
    builtIn<Ig4FormatCodec, ig4ApiVersion>(Library::Ig4),
    builtIn<PictFormatCodec, pictApiVersion>(Library::Pict),
    builtIn<RlcFormatCodec, rlcApiVersion>(Library::Rlc),
    builtIn<TargaFormatCodec, targaApiVersion>(Library::Targa),
    builtIn<PngFormatCodec, pngApiVersion>(Library::Png),
    builtIn<JfifFormatCodec, jfifApiVersion>(Library::Jfif),
    builtIn<PcxFormatCodec, pcxApiVersion>(Library::Pcx),
    builtIn<FlicFormatCodec, FlicApiVersion>(Library::Flic),
    builtIn<GifFormatCodec, GifApiVersion>(Library::Gif),
    builtIn<QBTiffFormatCodec, QBTiffApiVersion>(Library::QBTiff),
    builtIn<AAIGridFormatCodec, aaigridApiVersion>(Library::AAIGrid),
    builtIn<BAIGridFormatCodec, baigridApiVersion>(Library::BAIGrid),
    builtIn<DDSFormatCodec, ddsApiVersion>(Library::DDS),
    builtIn<DemFormatCodec, demApiVersion>(Library::Dem),
    builtIn<DoqFormatCodec, doqApiVersion>(Library::Doq),
    builtIn<DtedFormatCodec, dtedApiVersion>(Library::Dted),
    builtIn<EcwFormatCodec, ecwApiVersion>(Library::Ecw),
    builtIn<EXRFormatCodec, exrApiVersion>(Library::EXR),
    builtIn<FASTFormatCodec, fastApiVersion>(Library::FAST),
    builtIn<HDRFormatCodec, hdrApiVersion>(Library::HDR),
    builtIn<Jpeg2000FormatCodec, jpeg2000ApiVersion>(Library::Jpeg2000),
    builtIn<NITFFormatCodec, NITFApiVersion>(Library::NITF),
    builtIn<PsdFormatCodec, psdApiVersion>(Library::Psd),
};

struct Slot {
  BuiltIn const* builtIn = nullptr;
  ImageFormatCodec* codec = nullptr;
};

// Constant-initialised: the table is built while the library is loaded.
constinit Slot table[std::size(builtInCodecs)] = {};
constinit int codecCount = -1;  // before the table is built
constinit int patentedEncoding = 2;

bool isAvailable(BuiltIn const& builtIn) {
  return builtIn.create && (builtIn.format != Library::Gif || patentedEncoding > 0);
}

BuiltIn const* findBuiltIn(Library::AvailableFormats format) {
  auto const found = std::ranges::find(builtInCodecs, format, &BuiltIn::format);
  return found != std::end(builtInCodecs) && isAvailable(*found) ? found : nullptr;
}

bool isPosition(int position) { return position >= 0 && position < codecCount; }

}  // namespace

int OrviFormatCodecLibrary::numberOfCodecs() {
  if (codecCount < 0)
    for (int i = 0, count = numberOfCodecsDelayedInit(); i < count; ++i)
      loadFormatCodec(i);
  return codecCount;
}

int OrviFormatCodecLibrary::numberOfCodecsDelayedInit() {
  if (codecCount >= 0) return codecCount;
  codecCount = 0;
  for (BuiltIn const& builtIn : builtInCodecs)
    if (isAvailable(builtIn)) table[codecCount++] = {&builtIn, nullptr};
  return codecCount;
}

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
  if (!slot.codec) slot.codec = slot.builtIn->create(patentedEncoding);
  return slot.codec;
}

void OrviFormatCodecLibrary::unloadFormatCodec(int position) {
  if (position == -1) {
    for (int i = 0; i < codecCount; ++i) unloadFormatCodec(i);
    codecCount = -1;
    return;
  }
  if (!isPosition(position)) return;
  Slot& slot = table[position];
  if (!slot.codec) return;
  if (Orvi::gpSession) Orvi::gpSession->unregisterFormatCodec(*slot.codec);
  if (slot.builtIn->format == Tiff) GTIFDeaccessCSV();
  delete slot.codec;
  slot.codec = nullptr;
}

ImageFormatCodec* OrviFormatCodecLibrary::createImageFormatCodec(
    AvailableFormats format) {
  BuiltIn const* const builtIn = findBuiltIn(format);
  return builtIn ? builtIn->create(patentedEncoding) : nullptr;
}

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
  patentedEncoding = enabled ? encoding ? 2 : 1 : 0;
}

void OrviFormatCodecLibrary::registerPropertyStringProvider(
    Orvi::PropertyStringProviderInterface const* provider) {
  OrviResourceFinder::registerPropertyStringProvider(provider);
}
