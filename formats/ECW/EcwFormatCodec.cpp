/*
 * Recognises and opens ECW files through EcwView, and supplies the codec's version object.
 */
#include "formats/ECW/EcwFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/ECW/EcwReadFile.h"
#include "formats/ECW/EcwView.h"

int EcwFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    auto const view = EcwView::open(file);
    // No view means no known format; a view with unknown bands is reported as an unsupported
    // variant.
    if (!view) return NotThisFormat;
    return view->info().hasKnownBands() ? Decodable : UnsupportedVariant;
  });
}

Orvi::ReadImageFileInterface* EcwFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new EcwReadFile(*this, file, finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* ecwApiVersion() {
  // Never deleted, so the pointer handed out stays valid to the program's end.
  static auto const& gEcwVersion = *new EcwFormatCodecApiVersion;
  return &gEcwVersion;
}
