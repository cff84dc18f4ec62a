/*
 * Finds the data file and the header file that together make up an image, and tells whether they
 * can be decoded. Any of the two may be the file that is given: `findDataFile` picks the data by
 * the extension, `FindSpotFile` looks for the header beside it, and `SpotHeader` judges that
 * header along with the size of the data. Opening and cloning lead to a `SpotReadFile`.
 */
#include "formats/SPOT/DidorezFormatCodec.h"

#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/common/geo/SideFile.h"
#include "formats/common/io/OrviFormatsUtility.h"
#include "formats/SPOT/SpotHeader.h"
#include "formats/SPOT/SpotReadFile.h"

using Orvi::FileSpecifier;
using Orvi::FormatCodecPropertyInterface;

Orvi::ReadImageFileInterface* DidorezFormatCodec::open(
    FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new SpotReadFile(*this, file, finder);
}

bool DidorezFormatCodec::isSupportedProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  // A named property is known only by one of these three texts. Any other name, or none, ends in
  // the comparison below and gives false.
  if (identifier == FormatCodecPropertyInterface::NamedProperty && name)
    for (Text const text : {CorrelationText, TableLookupText, PlanarMappingText})
      if (OrviFormatsUtility::isSameString(*name, CodecSupport::codecText(text)))
        return true;
  return identifier == FormatCodecPropertyInterface::CorrelationProperty;
}

bool DidorezFormatCodec::getExtensionText(int index, Orvi::StringBuffer& text) const {
  // The index is tested first, so the base class is asked only for extensions that exist.
  return index >= 0 && index < getNumExtensions() &&
         CodecBase::getExtensionText(index, text);
}

int DidorezFormatCodec::isDecodableFile(FileSpecifier const& file,
                                        Orvi::FindFileInterface* finder) const {
  return CodecSupport::probe([&]() -> int {
    FileSpecifier dataFile, headerFile;
    if (file.type() != FileSpecifier::Path || file.string().isZero() ||
        !findDataFile(file, dataFile, finder))
      return NotThisFormat;
    std::int64_t const size = FormatStreamIo(dataFile).size();
    // An empty data file is refused before a header is looked for. That search starts from the
    // file that was given, not from `dataFile`.
    if (size < 1 || !FindSpotFile(file, L"hdr", headerFile, finder)) return NotThisFormat;
    return SpotHeader(*this, size, headerFile, nullptr).isDecodable();
  });
}

Orvi::ReadImageFileInterface* DidorezFormatCodec::cloneOpenImage(
    Orvi::ReadImageFileInterface const* openFile, Orvi::FindFileInterface&) const {
  // Null, or a file of another reader, gives null here, and so no clone.
  auto const* const opened = dynamic_cast<SpotReadFile const*>(openFile);
  return opened ? new SpotReadFile(*opened) : nullptr;
}

bool DidorezFormatCodec::getDidorezPropertyName(DidorezPropertyIdentifier identifier,
                                                Orvi::StringBuffer& name) const {
  // Only these two identifiers have names here; for others `name` is left as it was.
  if (identifier != TableLookup && identifier != PlanarMapping) return false;
  name = CodecSupport::codecText(identifier == TableLookup ? TableLookupText
                                                           : PlanarMappingText);
  return true;
}

bool DidorezFormatCodec::FindSpotFile(FileSpecifier const& image,
                                      wchar_t const* extension, FileSpecifier& found,
                                      Orvi::FindFileInterface* finder) const {
  // The finder has the first say. When there is none or it finds nothing, the search is repeated
  // without it.
  return (finder && SideFile::find(*this, image, extension, finder, found)) ||
         SideFile::find(*this, image, extension, nullptr, found);
}

bool DidorezFormatCodec::findDataFile(FileSpecifier const& image, FileSpecifier& found,
                                      Orvi::FindFileInterface* finder) const {
  std::wstring extension = Orvi::pathParts(image.string().toWide()).extension;
  // Changes only the local copy, so that `BSQ` counts as `bsq` while the path keeps its spelling.
  OrviFormatsUtility::strlwr(extension.data());
  bool const isNamedAfterLayout = extension == L"bip" || extension == L"bsq";
  // An existing `bip` or `bsq` file is the data itself. Otherwise a `bil` file of that name is
  // looked for, so `scene.hdr` leads to `scene.bil`; a file with another extension, such as `tif`,
  // is refused at once.
  if (isNamedAfterLayout && FormatStreamIo::doesFileExist(image)) {
    found = image;
    return true;
  }
  // Else all that lies beside the file and has its name would be the same image.
  return (isNamedAfterLayout || extension == L"bil" || extension == L"hdr") &&
         FindSpotFile(image, L"bil", found, finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* didorezApiVersion() {
  // Made at the first call and never deleted, so the pointer stays valid until the program ends.
  static auto const& gDidorezVersion = *new DidorezFormatCodecApiVersion;
  return &gDidorezVersion;
}
