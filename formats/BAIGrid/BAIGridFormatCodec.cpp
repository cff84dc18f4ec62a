/*
 * Connects the coverage reader to the codec interface: it recognises coverages by their files,
 * opens them and names the four statistics as supported properties.
 */
#include "formats/BAIGrid/BAIGridFormatCodec.h"

#include "formats/BAIGrid/BAIGridProperties.h"
#include "formats/BAIGrid/BAIGridReadFile.h"

bool BAIGridFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  // Only named properties are decided here; without a name there is nothing to compare, so the
  // base class answers.
  if (identifier != Orvi::FormatCodecPropertyInterface::NamedProperty || !name)
    return CodecBase::isSupportedProperty(identifier, name);
  for (unsigned int const text :
       {BAIGridMinValueProperty::name, BAIGridMaxValueProperty::name,
        BAIGridMeanValueProperty::name, BAIGridStdDevProperty::name})
    if (CodecSupport::sameText(*name, CodecSupport::codecText(text))) return true;
  return false;
}

int BAIGridFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                        Orvi::FindFileInterface*) const {
  return CodecSupport::probe(
      [&] { return BAIGridDataset::isBAIGridFormat(file) ? Decodable : NotThisFormat; });
}

Orvi::ReadImageFileInterface* BAIGridFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  // The caller receives a new object, unless the constructor throws because a needed file can't be
  // opened.
  return new BAIGridReadFile(*this, file, finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* baigridApiVersion() {
  // Created once, on the first call, and never deleted, so the pointer stays valid until the
  // process ends.
  static auto const& gBAIGridVersion = *new BAIGridFormatCodecApiVersion;
  return &gBAIGridVersion;
}
