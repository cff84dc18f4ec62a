/*
 * Connects the DOQ format to the codec framework: it probes a file by its header, hands out
 * readers and answers for property names. The probe builds a DoqHeader of its own and drops it, so
 * a later open starts afresh. Names are matched through DoqLocal, which holds the text numbers.
 */
#include "formats/DOQ/DoqFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/DOQ/DoqHeader.h"
#include "formats/DOQ/DoqLocal.h"
#include "formats/DOQ/DoqReadFile.h"

Orvi::ReadImageFileInterface* DoqFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new DoqReadFile(*this, file, finder);
}

bool DoqFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  // Tries the 17 ids from Quadrangle to CoordinateZone. Names of mere compound members have no id
  // and go on to the base.
  if (identifier == Orvi::FormatCodecPropertyInterface::NamedProperty && name)
    for (int id = Quadrangle; id < Member; ++id)
      if (DoqLocal::isPropertyName(static_cast<DoqPropertyId>(id), *name)) return true;
  return CodecBase::isSupportedProperty(identifier, name);
}

int DoqFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    return stream && DoqHeader(stream.get()).isValid() ? Decodable : NotThisFormat;
  });
}

bool DoqFormatCodec::getDoqPropertyName(DoqPropertyId id,
                                        Orvi::StringBuffer& name) const {
  return DoqLocal::getPropertyName(id, name);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* doqApiVersion() {
  // Made at the first call and never destroyed, so the pointer stays good even while statics are
  // torn down at exit.
  static auto const& gDoqVersion = *new DoqFormatCodecApiVersion;
  return &gDoqVersion;
}
