/*
 * Recognises and opens FAST products from one of their files. FindFASTHeaderFile derives the
 * header's name from the last three characters of a file's name, and FASTDataSet then judges that
 * header together with its bands. FindFASTDataFile goes the other way, from a band name to a file
 * near the header. Both search through findNamed, which asks the caller's finder first and then
 * looks in the folder of the known file.
 */
#include "formats/FAST/FASTFormatCodec.h"

#include <optional>

#include "core/base/ORVIException.h"
#include "core/base/PathParts.h"
#include "formats/common/CodecSupport.h"
#include "formats/FAST/FASTDataSet.h"
#include "formats/FAST/FASTLocal.h"
#include "formats/FAST/FASTReadFile.h"

using Orvi::FileSpecifier;

namespace {

/// By FASTDataSet::DataSetType.
constexpr std::wstring_view headerSuffixes[] = {L"HPN", L"HRF", L"HTM"};

/// Of the header that belongs to a file whose name ends in these three characters.
std::optional<FASTDataSet::DataSetType> kindOf(std::wstring_view suffix) {
  // B80 must be caught before the last test, whose pattern of B, any character and 0 it fits too;
  // B30 falls through to that test and is reflective.
  if (suffix == L"HPN" || suffix == L"B80" || suffix == L"MTL")
    return FASTDataSet::Panchromatic;
  if (suffix == L"HTM" || suffix == L"B61" || suffix == L"B62")
    return FASTDataSet::Thermal;
  // The indexing needs all three characters, which FindFASTHeaderFile makes sure of by its length
  // check.
  if (suffix == L"HRF" || (suffix[0] == L'B' && suffix[2] == L'0'))
    return FASTDataSet::Reflective;
  return std::nullopt;
}

FileSpecifier pathOf(std::wstring_view text) {
  return {Orvi::StringBuffer::fromWide(text), FileSpecifier::Path};
}

}  // namespace

Orvi::ReadImageFileInterface* FASTFormatCodec::open(
    FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return CodecSupport::unlessThrown(
      [&] { return new FASTReadFile(*this, file, finder); });
}

bool FASTFormatCodec::isValidFileName(FileSpecifier const& file) const {
  return CodecSupport::openFile(file) != nullptr;
}

bool FASTFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  if (identifier != Orvi::FormatCodecPropertyInterface::NamedProperty || !name)
    return CodecBase::isSupportedProperty(identifier, name);
  // Starts after Choice. BandFilename is left out, just as getFASTPropertyName gives no name for
  // it.
  for (int id = FASTCustomProperty::BandType; id <= FASTCustomProperty::Samples; ++id)
    if (id != FASTCustomProperty::BandFilename &&
        FASTLocal::isPropertyName(static_cast<FASTCustomProperty::FASTPropertyId>(id),
                                  *name))
      return true;
  return false;
}

int FASTFormatCodec::isDecodableFile(FileSpecifier const& file,
                                     Orvi::FindFileInterface* finder) const {
  return CodecSupport::probe([&]() -> int {
    FileSpecifier header;
    int kind = 0;
    if (!isValidFileName(file) || !FindFASTHeaderFile(file, header, kind, finder))
      return NotThisFormat;
    return FASTDataSet(*this, header, static_cast<FASTDataSet::DataSetType>(kind), finder)
        .isDecodable();
  });
}

bool FASTFormatCodec::getFASTPropertyName(FASTCustomProperty::FASTPropertyId id,
                                          Orvi::StringBuffer& name) const {
  return id != FASTCustomProperty::BandFilename && FASTLocal::getPropertyName(id, name);
}

bool FASTFormatCodec::FindFASTHeaderFile(FileSpecifier const& file, FileSpecifier& header,
                                         int& kind,
                                         Orvi::FindFileInterface* finder) const {
  std::wstring name = Orvi::pathParts(file.string().toWide()).name;
  // The name carries no extension here: in AB1_B30 the underscore is the fourth character from the
  // end and the suffix is B30.
  if (name.size() < 4 || name[name.size() - 4] != L'_') return false;
  std::wstring const suffix = name.substr(name.size() - 3);
  auto const type = kindOf(suffix);
  if (!type) return false;
  // Set even if no header turns up afterwards.
  kind = *type;
  if (suffix == headerSuffixes[kind]) {
    header = file;
    return true;
  }

  // AB1_B30 leads to AB1_HRF.FST and, if that isn't found, to AB2_HRF.FST.
  name.replace(name.size() - 3, 3, headerSuffixes[kind]);
  name += L".FST";
  if (findNamed(name, file, header, finder)) return true;
  // The third character tells which of two data streams a file is from.
  if (name[2] != L'1' && name[2] != L'2') return false;
  name[2] = name[2] == L'1' ? L'2' : L'1';
  return findNamed(name, file, header, finder);
}

bool FASTFormatCodec::FindFASTDataFile(FileSpecifier const& bandName,
                                       FileSpecifier const& header, FileSpecifier& found,
                                       Orvi::FindFileInterface* finder) const {
  // A header from elsewhere must not show whatever file it likes as pixels.
  std::wstring name = bandName.string().toWide();
  // Keeps what follows the last separator of either kind: ../x/B10.FST becomes B10.FST. Without a
  // separator, npos + 1 wraps to 0 and nothing is erased.
  name.erase(0, name.find_last_of(L"/\\") + 1);
  return !name.empty() && findNamed(name, header, found, finder);
}

/// Through the finder, else in the folder of `known`.
bool FASTFormatCodec::findNamed(std::wstring const& name, FileSpecifier const& known,
                                FileSpecifier& found,
                                Orvi::FindFileInterface* finder) const {
  // An answer from the finder counts only if the file exists; otherwise the folder still gets its
  // chance.
  if (finder && finder->findReferencedFile(*this, known, pathOf(name), found) &&
      FormatStreamIo::doesFileExist(found))
    return true;
  std::wstring const path = known.string().toWide();
  // A path without a slash gives an empty folder, so the name is then looked up in the current
  // directory.
  FileSpecifier const beside = pathOf(path.substr(0, path.rfind(L'/') + 1) + name);
  if (!FormatStreamIo::doesFileExist(beside)) return false;
  found = beside;
  return true;
}

extern "C" Orvi::FormatCodecApiVersionInterface const* fastApiVersion() {
  // Made at the first call and never destroyed, so the pointer stays good until the process ends.
  static auto const& gFASTVersion = *new FASTFormatCodecApiVersion;
  return &gFASTVersion;
}
