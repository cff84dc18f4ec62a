#include "formats/QBTIFF/QBTiffProperties.h"

#include <tiffio.h>

#include <algorithm>
#include <memory>

#include "formats/common/FormatStreamIo.h"
#include "formats/common/SideFile.h"
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"
#include "formats/TIFF/TiffLocal.h"

using Orvi::StringBuffer;
using Property = Orvi::FormatCodecPropertyInterface;

namespace {

constexpr std::int64_t largestMetaData = 64 << 20;

using AppendCopy = bool (*)(Property const&, unsigned int nameText,
                            CodecSupport::PropertyList&);

/// Appends the copy of a property that is an `Original`.
template <typename Original>
bool appendCopy(Property const& property, unsigned int nameText,
                CodecSupport::PropertyList& list) {
  auto const* const original = dynamic_cast<Original const*>(&property);
  if (!original) return false;
  QBTiffCopy<Original> const copy(*original, nameText);
  list.appendProperty(&copy);
  return true;
}

struct CopyRow {
  AppendCopy append;
  unsigned int nameText;  // of properties that aren't known by a name
};
constexpr CopyRow copies[] = {
    {appendCopy<TiffDensity>, 23127},
    {appendCopy<TiffTransparency>, 23131},
    {appendCopy<TiffCompression>, 23105},
    {appendCopy<TiffDataOrganization>, 23125},
    {appendCopy<TiffText>, 0},
    {appendCopy<TiffSampleRange>, 0},
    {appendCopy<TiffSampleFormatProperty>, 23201},
    {appendCopy<TiffPageInformation>, 23204},
    {appendCopy<TiffAssociation>, 23129},
};

/// 0 for properties without a name.
unsigned int nameText(QBTiffFormatCodec::TiffId id) {
  unsigned int const text = TiffLocal::nameText(id);
  return text == 0 ? 0 : text + QBTiffFormatCodec::textsAfterTiff;
}

/// A band is no page of a document unless the file says so.
bool isPage(tiff* file) {
  std::uint32_t type = 0;
  TIFFGetFieldDefaulted(file, TIFFTAG_SUBFILETYPE, &type);
  return (type & FILETYPE_PAGE) != 0;
}

}  // namespace

QBGeoTiffCorrelation::QBGeoTiffCorrelation(tiff* file)
    : GeoTiffCorrelation(file, Policy{23177, 23178, 23179, false}, false) {}

Property* QBGeoTiffCorrelation::clone() const { return new QBGeoTiffCorrelation(*this); }

QBTIFFExternalMetaData::QBTIFFExternalMetaData(Orvi::FileSpecifier const& image)
    : FormatCodecStringProperty(StringBuffer(0, nullptr, StringBuffer::Utf8), 2) {
  Orvi::FileSpecifier const beside(
      StringBuffer::fromWide(SideFile::withoutExtension(image.string().toWide()) +
                             L".XML"),
      Orvi::FileSpecifier::Path);
  if (!FormatStreamIo::doesFileExist(beside)) return;
  auto const stream = CodecSupport::openFile(beside);
  std::int64_t const size = stream ? stream->size() : -1;
  if (size < 0 || size > largestMetaData) return;
  std::vector<std::uint8_t> text(static_cast<std::size_t>(size));
  if (!stream->readAt(0, text)) return;
  value_.set(static_cast<int>(size), text.data(), StringBuffer::Utf8);
  maximumStringBytes_ = static_cast<int>(size);
  stringType_ = 1;
  isValid_ = true;
}

Property* QBTIFFExternalMetaData::clone() const {
  return new QBTIFFExternalMetaData(*this);
}

QBTiffFormatCodecPropertySetIterator* createTiffIterator(
    tiff* file, Orvi::FileSpecifier const& image) {
  auto list = std::make_unique<QBTiffFormatCodecPropertySetIterator>();
  std::unique_ptr<CodecSupport::PropertyList> const tags(
      createTiffIterator(file, false, false));
  for (tags->start(); !tags->endOfList(); tags->step()) {
    Property& tag = *tags->openProperty();
    if (auto* const association = dynamic_cast<TiffAssociation*>(&tag))
      if (association->getType() == TiffAssociation::Page && !isPage(file))
        association->setType(TiffAssociation::NoAssociation);
    auto const* const named = dynamic_cast<TiffProperty const*>(&tag);
    unsigned int const name = named ? nameText(named->getTiffId()) : 0;
    for (CopyRow const& copy : copies)
      if (copy.append(tag, name != 0 ? name : copy.nameText, *list)) break;
  }
  QBTIFFExternalMetaData const metaData(image);
  if (metaData.hasValidMetaData()) list->appendProperty(&metaData);
  return list.release();
}

bool QBTiffLocal::isPropertyName(QBTiffFormatCodec::TiffId id, StringBuffer const& name) {
  StringBuffer own;
  return getPropertyName(id, own) && TiffLocal::isSameString(own, name);
}

bool QBTiffLocal::getPropertyName(QBTiffFormatCodec::TiffId id, StringBuffer& name) {
  unsigned int const text = nameText(id);
  if (text != 0) name = CodecSupport::codecText(text);
  return text != 0;
}
