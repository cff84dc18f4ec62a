/*
 * Recognises and opens multi-band TIFF files and answers which properties they can have.
 * isDecodableFile walks the directories of a file without keeping it open, while open and
 * cloneOpenImage make the QBTiffReadFile that does the reading. Names of properties come from
 * QBTiffLocal, with texts of this codec. The folder for the CSV files is one value shared by all
 * codecs of the process.
 */
#include "formats/QBTIFF/QBTiffFormatCodec.h"

#include <tiffio.h>

#include <optional>

#include "formats/common/CodecSupport.h"
#include "formats/QBTIFF/QBTiffProperties.h"
#include "formats/QBTIFF/QBTiffReadFile.h"
#include "formats/TIFF/TiffHandle.h"

namespace {

/// Never destroyed: codecs are made before and deleted after most other statics.
Orvi::StringBuffer& csvFolder() {
  static auto& msbCsvPath = *new Orvi::StringBuffer;
  return msbCsvPath;
}

}  // namespace

QBTiffFormatCodec::QBTiffFormatCodec() { TiffHandle::setUpLibrary(); }

Orvi::ReadImageFileInterface* QBTiffFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new QBTiffReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* QBTiffFormatCodec::cloneOpenImage(
    Orvi::ReadImageFileInterface const* openFile, Orvi::FindFileInterface&) const {
  // An image that another codec opened, or a null pointer, fails the cast and is answered with
  // null.
  auto const* const opened = dynamic_cast<QBTiffReadFile const*>(openFile);
  return opened ? new QBTiffReadFile(*opened) : nullptr;
}

bool QBTiffFormatCodec::isSupportedProperty(Property::PropertyIdentifier identifier,
                                            Orvi::StringBuffer* name) const {
  if (identifier != Property::NamedProperty)
    return CodecBase::isSupportedProperty(identifier, name);
  if (!name) return false;
  // Tries the ids one by one. Those without a name match nothing, so gaps in the range do no harm.
  for (int id = TiffFormatCodec::PhotometricInterpretationId;
       id <= TiffFormatCodec::PageInformationId; ++id)
    if (QBTiffLocal::isPropertyName(static_cast<TiffId>(id), *name)) return true;
  return false;
}

int QBTiffFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                       Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const handle = TiffHandle::open(file);
    if (!handle) return NotThisFormat;
    std::optional<int> answer;  // by the first directory: later ones open after it only
    do {
      auto const layout = readTiffLayout(handle->get());
      bool const isReadable = layout && QBTiffReadFile::isReadableDirectory(*layout);
      // Only the first directory sets the answer, but a readable directory of full size must turn
      // up before it is given. If the first is unreadable and the second qualifies, the answer is
      // UnsupportedVariant; if none qualifies, it is NotThisFormat.
      if (!answer) answer = isReadable ? Decodable : UnsupportedVariant;
      if (isReadable && !layout->isReduced) return *answer;
    } while (TIFFReadDirectory(handle->get()));
    return NotThisFormat;
  });
}

// The range alone decides the answer. For an id within it that has no text, the name stays as it
// was.
bool QBTiffFormatCodec::getTiffPropertyName(TiffId id, Orvi::StringBuffer& name) const {
  if (id < 0 || id > TiffFormatCodec::PageInformationId) return false;
  QBTiffLocal::getPropertyName(id, name);
  return true;
}

bool QBTiffFormatCodec::getPrivateTagName(unsigned short tag,
                                          Orvi::StringBuffer& name) const {
  QBTiffPrivateTagHandler::getPrivateTagName(tag, name);
  return true;
}

void QBTiffFormatCodec::setPathToCsvFiles(Orvi::StringBuffer const& folder) {
  csvFolder() = folder;
}

void QBTiffFormatCodec::getPathToCsvFiles(Orvi::StringBuffer& folder) {
  folder = csvFolder();
}

extern "C" Orvi::FormatCodecApiVersionInterface const* QBTiffApiVersion() {
  // Made at the first call and kept until the process ends, so the pointer stays valid for
  // callers.
  static auto const& gQBTiffVersion = *new QBTiffFormatCodecApiVersion;
  return &gQBTiffVersion;
}
