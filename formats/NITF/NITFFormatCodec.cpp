/*
 * Tells whether a file can be decoded, which named properties it can be asked for, and opens it.
 * The two file checks differ in depth: one parses the file header alone, the other builds a whole
 * data set and counts its frames. Both run inside probe(), which takes their verdict.
 */
#include "formats/NITF/NITFFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFReadFile.h"

using Property = Orvi::FormatCodecPropertyInterface;

// A valid header isn't enough: a file with no image segment is turned down.
bool NITFFormatCodec::isValidFileName(Orvi::FileSpecifier const& file) const {
  auto const hasImage = [&] {
    auto const stream = CodecSupport::openFile(file);
    NITFFileHeader const header(stream.get());
    return header.isValid() && header.getSegmentCount(NITFLocal::ImageSegment) > 0
               ? Decodable
               : NotThisFormat;
  };
  return CodecSupport::probe(hasImage) == Decodable;
}

bool NITFFormatCodec::isSupportedProperty(Property::PropertyIdentifier identifier,
                                          Orvi::StringBuffer* name) const {
  if (identifier != Property::NamedProperty)
    return CodecBase::isSupportedProperty(identifier, name);
  // Tries the property ids from 1 to TextSegment, so that has to stay the highest. A null name
  // skips the loop and gives false.
  for (int number = 1; name && number <= NITFProperty::TextSegment; ++number) {
    auto const id = static_cast<NITFProperty::NITFPropertyId>(number);
    // FrameRepresentation is left out even when the name matches.
    if (id != NITFProperty::FrameRepresentation && NITFLocal::isPropertyName(id, *name))
      return true;
  }
  return false;
}

bool NITFFormatCodec::getExtensionText(int index, Orvi::StringBuffer& text) const {
  // There is one extension text, at index 0.
  return index == 0 && CodecBase::getExtensionText(index, text);
}

int NITFFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  return CodecSupport::probe(
      [&] { return NITFDataSet(file).getNumFrames() > 0 ? Decodable : NotThisFormat; });
}

Orvi::ReadImageFileInterface* NITFFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new NITFReadFile(*this, file, finder);
}

bool NITFFormatCodec::getNITFPropertyName(NITFProperty::NITFPropertyId id,
                                          Orvi::StringBuffer& name) const {
  return NITFLocal::getPropertyName(id, name);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* NITFApiVersion() {
  // Created at the first call and never deleted, so the pointer stays good until the process ends.
  static auto const& gNITFVersion = *new NITFFormatCodecApiVersion;
  return &gNITFVersion;
}
