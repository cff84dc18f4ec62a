/*
 * Presents the properties of the TIFF codec under this codec's own texts, and adds the XML text
 * found beside an image. createTiffIterator has the TIFF codec list a directory's properties, then
 * copies those whose type appears in kinds. copyOf picks the name and description of each copy and
 * does the same for the members of a set. The originals are dropped with their list, so callers
 * see only the copies.
 */
#include "formats/QBTIFF/QBTiffProperties.h"

#include <tiffio.h>

#include <array>
#include <memory>

#include "core/base/PathParts.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"

using Orvi::StringBuffer;
using Property = Orvi::FormatCodecPropertyInterface;

namespace {

// Also keeps the size within an int, which the string property needs.
constexpr std::int64_t largestMetaData = 64 << 20;

/// The copy of a property that is an `Original`, else null.
template <typename Original>
CodecSupport::Property copyIf(Property const& property, unsigned int nameText) {
  // The type decides, not an id. As each instance has the same signature, the table below can hold
  // it as a plain function pointer.
  auto const* const original = dynamic_cast<Original const*>(&property);
  return original ? std::make_unique<QBTiffCopy<Original>>(*original, nameText) : nullptr;
}

// One row of the table that maps a property type to its texts. Each number is that of a name, and
// the number after it is the description: 23127 is followed by 23128. memberTexts matters only for
// sets and is zero elsewhere.
struct Kind {
  CodecSupport::Property (*copyIf)(Property const&, unsigned int nameText);
  unsigned int nameText;  // of properties that aren't known by a name
  std::array<unsigned int, 9> memberTexts = {};
};
// In the order in which they are listed.
constexpr Kind kinds[] = {
    {copyIf<TiffDensity>, 23127},
    {copyIf<TiffTransparency>, 23131},
    // Its choices in the order of their types.
    {copyIf<TiffCompression>,
     23105,
     {23107, 23109, 23111, 23113, 23115, 23117, 23119, 23123, 23182}},
    {copyIf<TiffDataOrganization>, 23125},
    {copyIf<TiffText>, 0},
    {copyIf<TiffSampleRange>, 0, {23194, 23196}},
    {copyIf<TiffSampleFormatProperty>, 23201},
    {copyIf<TiffAssociation>, 23129},
    {copyIf<TiffPageInformation>, 23204, {23206, 23208, 23210, 23217, 23212, 23214}},
};

/// 0 for properties without a name.
unsigned int nameText(QBTiffFormatCodec::TiffId id) {
  unsigned int const text = TiffLocal::nameText(id);
  // Zero has to stay zero, or a property without a name would seem to have text 9000.
  return text == 0 ? 0 : text + QBTiffFormatCodec::textsAfterTiff;
}

CodecSupport::Property copyMember(Property const& member, int index, Kind const& kind) {
  auto const* const choice = dynamic_cast<TiffCompressionType const*>(&member);
  // Compression choices are looked up by their type, so a list that lacks some of them still gets
  // the right texts; other members go by their place in the set. Either number must be below 9,
  // the length of memberTexts.
  unsigned int const text =
      kind.memberTexts[static_cast<std::size_t>(choice ? choice->type() : index)];
  for (auto const copyAs : {copyIf<TiffCompressionType>, copyIf<TiffIntProperty>,
                            copyIf<TiffStringProperty>, copyIf<TiffDoubleProperty>})
    if (auto copy = copyAs(member, text)) return copy;
  return nullptr;
}

/// The copy of a property that is of that kind, else null.
CodecSupport::Property copyOf(Property const& property, Kind const& kind) {
  auto const* const named = dynamic_cast<TiffProperty const*>(&property);
  unsigned int const name = named ? nameText(named->getTiffId()) : 0;
  // A name that belongs to the tag goes before the one of the kind. Kinds with a nameText of 0
  // depend on it.
  auto copy = kind.copyIf(property, name != 0 ? name : kind.nameText);
  // Copying the set leaves its members with the TIFF codec's texts, so each is replaced. The new
  // member is destroyed at the end of the statement, so the set must not hold on to the pointer.
  if (auto* const set =
          dynamic_cast<Orvi::FormatCodecInclusivePropertySetInterface*>(copy.get()))
    for (int i = 0; i < set->getNumProperties(); ++i)
      set->setProperty(i, copyMember(*set->getProperty(i), i, kind).get());
  return copy;
}

/// Takes the tag, which may be null.
QBTiffPrivateTag* shown(TiffPrivateTag* original) {
  std::unique_ptr<TiffPrivateTag> const tag(original);
  return tag ? new QBTiffPrivateTag(*tag, 23175) : nullptr;
}

/// A band is no page of a document unless the file says so.
bool isPage(tiff* file) {
  std::uint32_t type = 0;
  // Without the tag libtiff supplies its default of 0, which has no page bit.
  TIFFGetFieldDefaulted(file, TIFFTAG_SUBFILETYPE, &type);
  return (type & FILETYPE_PAGE) != 0;
}

}  // namespace

QBTiffPrivateTag* QBTiffPrivateTagHandler::getTag(StringBuffer const& path,
                                                  StringBuffer const& name) {
  return shown(TiffPrivateTagHandler::getTag(path, name));
}

QBTiffPrivateTag* QBTiffPrivateTagHandler::getTag(tiff* file, StringBuffer const& name) {
  return shown(TiffPrivateTagHandler::getTag(file, name));
}

QBGeoTiffCorrelation::QBGeoTiffCorrelation(tiff* file, bool validWithoutTags)
    : GeoTiffCorrelation(file, Policy{23177, 23178, 23179, false}, validWithoutTags) {}

// Copies under its own type, so that a clone keeps the policy with this codec's texts.
Property* QBGeoTiffCorrelation::clone() const { return new QBGeoTiffCorrelation(*this); }

// For "image.tif" this looks for "image.XML" in the same folder. The property starts as an empty
// string, and each step that fails returns early and leaves isValid_ false; only a complete read
// sets it.
QBTIFFExternalMetaData::QBTIFFExternalMetaData(Orvi::FileSpecifier const& image)
    : FormatCodecStringProperty(StringBuffer(0, nullptr, StringBuffer::Utf8), 2),
      QBTiffProperty(TiffFormatCodec::FrameworkId),
      image_(image) {
  Orvi::FileSpecifier const beside(
      StringBuffer::fromWide(Orvi::withoutExtension(image.string().toWide()) + L".XML"),
      Orvi::FileSpecifier::Path);
  if (!FormatStreamIo::doesFileExist(beside)) return;
  auto const stream = CodecSupport::openFile(beside);
  std::int64_t const size = stream ? stream->size() : -1;
  // Checked before the memory is taken. A size of exactly 64 MiB still passes.
  if (size < 0 || size > largestMetaData) return;
  std::vector<std::uint8_t> text(static_cast<std::size_t>(size));
  if (!stream->readAt(0, text)) return;
  value_.set(static_cast<int>(size), text.data(), StringBuffer::Utf8);
  maximumStringBytes_ = static_cast<int>(size);
  stringType_ = 1;
  isValid_ = true;
}

Property* QBTIFFExternalMetaData::clone() const {
  // Since the file is read anew, a clone can differ from its source, or be invalid, if the file
  // has changed or gone meanwhile.
  return new QBTIFFExternalMetaData(image_);
}

QBTiffFormatCodecPropertySetIterator* createTiffIterator(
    tiff* file, Orvi::FileSpecifier const& image) {
  auto list = std::make_unique<QBTiffFormatCodecPropertySetIterator>();
  // The call with three arguments is the TIFF codec's function of the same name, not this one.
  std::unique_ptr<CodecSupport::PropertyList> const tags(
      createTiffIterator(file, false, false));
  // Goes through all tags once for each kind, so the result follows the order of kinds and not
  // that of the tags. Properties of other types get no copy.
  for (Kind const& kind : kinds)
    for (tags->start(); !tags->endOfList(); tags->step()) {
      auto const copy = copyOf(*tags->openProperty(), kind);
      // Changes only the copy. A band marked as a page keeps that association only if the subfile
      // type has the page bit.
      if (auto* const association = dynamic_cast<TiffAssociation*>(copy.get()))
        if (association->getType() == TiffAssociation::Page && !isPage(file))
          association->setType(TiffAssociation::NoAssociation);
      list->appendProperty(copy.get());
    }
  QBTIFFExternalMetaData const metaData(image);
  if (metaData.hasValidMetaData()) list->appendProperty(&metaData);
  return list.release();
}

Orvi::FormatCodecGeoCorrelation* QBTiffLocal::createGeoTiffProperty(
    tiff* file, bool validWithoutKeys) {
  return new QBGeoTiffCorrelation(file, validWithoutKeys);
}

// An id without a text matches no name, not even an empty one.
bool QBTiffLocal::isPropertyName(QBTiffFormatCodec::TiffId id, StringBuffer const& name) {
  StringBuffer own;
  return getPropertyName(id, own) && isSameString(own, name);
}

// When there is no text, the answer is false and the name is left alone.
bool QBTiffLocal::getPropertyName(QBTiffFormatCodec::TiffId id, StringBuffer& name) {
  unsigned int const text = nameText(id);
  if (text != 0) name = CodecSupport::codecText(text);
  return text != 0;
}
