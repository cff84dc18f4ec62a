/*
 * Answers what the library asks of a codec for JPEG 2000: whether a file can be read, whether a
 * picture can be written, and which object does the work. Construction does the process-wide
 * setup, so it comes before a reader or writer is made. Readers and writers get a reference to the
 * codec.
 */
#include "formats/JPEG2000/Jpeg2000FormatCodec.h"

#include <algorithm>
#include <limits>

#include "formats/common/CodecSupport.h"
#include "formats/JPEG2000/Jp2BlockStore.h"
#include "formats/JPEG2000/Jp2Image.h"
#include "formats/JPEG2000/Jpeg2000ReadFile.h"
#include "formats/JPEG2000/Jpeg2000WriteFile.h"
#include "formats/TIFF/TiffHandle.h"

using Orvi::DataModelAttributes;

// The geo-referencing is a TIFF file in a box.
Jpeg2000FormatCodec::Jpeg2000FormatCodec() {
  TiffHandle::setUpLibrary();
  // A process that is forked while a thread makes it would wait for it for ever.
  Jp2BlockStore::get();
}

int Jpeg2000FormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                         Orvi::FindFileInterface*) const {
  // Only whether Jp2Image can open the content counts, not the extension.
  return CodecSupport::probe(
      [&] { return Jp2Image::open(file) ? Decodable : NotThisFormat; });
}

bool Jpeg2000FormatCodec::isEncodableImage(DataModelAttributes const& model,
                                           Orvi::Size size) const {
  // Keeps out empty pictures and a side of INT_MAX, so a side plus one still fits an int.
  if (std::min(size.width, size.height) < 1 ||
      std::max(size.width, size.height) == std::numeric_limits<int>::max())
    return false;
  int const used = model.bitsUsedPerPixel();
  if (model.dataModelType() == DataModelAttributes::TypeRgbGray)
    return model.bitsPerPixel() == DataModelAttributes::Bits8 && used == 8;
  // A colour pixel takes 32 bits, with or without a spare byte; 24 packed bits are refused.
  return model.dataModelType() == DataModelAttributes::TypeRgb &&
         model.bitsPerPixel() == DataModelAttributes::Bits32 &&
         (used == 24 || used == 32);
}

Orvi::ReadImageFileInterface* Jpeg2000FormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new Jpeg2000ReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* Jpeg2000FormatCodec::cloneOpenImage(
    Orvi::ReadImageFileInterface const* openFile, Orvi::FindFileInterface& finder) const {
  // Another codec's file gives null here, and the base class then gets that null instead of the
  // foreign object.
  auto const* const opened = dynamic_cast<Jpeg2000ReadFile const*>(openFile);
  // What is known of the old content doesn't fit the new one.
  if (!opened || opened->isWrittenOver())
    return CodecBase::cloneOpenImage(opened, finder);
  return new Jpeg2000ReadFile(*opened);
}

Orvi::WriteImageFileInterface* Jpeg2000FormatCodec::writeImage() const {
  return new Jpeg2000WriteFile(*this);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* jpeg2000ApiVersion() {
  // Made on the first call and never deleted, so the pointer stays valid even while static objects
  // are destroyed at exit.
  static auto const& gJpeg2000Version = *new Jpeg2000FormatCodecApiVersion;
  return &gJpeg2000Version;
}
