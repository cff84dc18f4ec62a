/*
 * Builds the compound DOQ properties from header values and takes them apart again. A constructor
 * appends its members in a fixed order under names from DoqLocal, and an accessor finds a member
 * by name or index and returns a clone. The quadrangle and the datums are searched by name; the
 * lists, whose members are alike, go by index. DoqItem::facts supplies the names, descriptions and
 * flags.
 */
#include "formats/DOQ/DoqProperties.h"

#include <algorithm>

using Orvi::FormatCodecPropertyInterface;
using Orvi::StringBuffer;

namespace {

using Codec = DoqFormatCodec;
using Set = Orvi::FormatCodecInclusivePropertySetInterface;
using Date = Orvi::FormatCodecDateProperty;
using LatLon = Orvi::FormatCodecLatLonProperty;
using Point = Orvi::FormatCodecPointProperty;
using Text = Orvi::FormatCodecStringProperty;

// Lets a temporary be appended. It dies after the call, so this counts on the set to keep a copy
// of its own.
void append(Set& set, FormatCodecPropertyInterface&& member) {
  set.appendProperty(&member);
}

/// Null unless there is a member of that kind at that index.
template <typename Kind>
Kind const* memberAt(Set const& set, int index) {
  // Checked here, so the list accessors can pass on whatever index they get.
  if (index < 0 || index >= set.getNumProperties()) return nullptr;
  return dynamic_cast<Kind const*>(set.getProperty(index));
}

// Counts on clone() to return a Kind, as the cast isn't checked at run time.
template <typename Kind>
Kind* copyOf(Kind const* member) {
  return member ? static_cast<Kind*>(member->clone()) : nullptr;
}

// Searches from the back, so of several members with the same name the last wins. A member with
// that name but of another kind is passed over.
template <typename Kind>
Kind* copyOfNamed(Set const& set, unsigned int nameText) {
  StringBuffer const name = CodecSupport::codecText(nameText);
  for (int i = set.getNumProperties() - 1; i >= 0; --i)
    if (Kind const* const member = memberAt<Kind>(set, i);
        member && DoqLocal::isSameString(member->getName(), name))
      return copyOf(member);
  return nullptr;
}

}  // namespace

// Derives everything from the text number and the id. Quadrangle has its name in 16115 and its
// description in 16116, while a corner such as 16163 uses one text for both. The mask has bits 1,
// 2, 3, 6, 16 and 17, so Accuracy = 6 is required, and Member = 18 is not.
CodecSupport::PropertyFacts DoqItem::facts() const {
  bool const isCorner =
      nameText >= DoqLocal::NWCornerText && nameText <= DoqLocal::SWCornerText;
  constexpr auto required =
      CodecSupport::mask(Codec::Quadrangle, Codec::PrimaryDatum, Codec::SecondaryDatum,
                         Codec::Accuracy, Codec::CoordinateSystem, Codec::CoordinateZone);
  return {.nameText = nameText,
          .descriptionText = isCorner ? nameText : nameText + 1,
          .usage = FormatCodecPropertyInterface::CorrelationUsage,
          .isRequired = (required >> id & 1) != 0};
}

DoqInternalLatLong::DoqInternalLatLong(DoqItem item, Angle const& latitude,
                                       Angle const& longitude)
    : DoqItemProperty(item) {
  setDegreesMinutesSeconds(latitude.degrees, latitude.minutes, latitude.seconds,
                           longitude.degrees, longitude.minutes, longitude.seconds);
}

// The qualified call goes straight to the point class, so the result is no longer a
// DoqCoordinatePair.
FormatCodecPropertyInterface* DoqCoordinatePair::clone() const { return Point::clone(); }

// Without a quadrant the north-west position is member 1, with one it is member 2, so the
// accessors go by name. The positions bring their own names: the caller must make them with
// NorthwestText and SoutheastText, or the accessors won't find them.
DoqQuadrangle::DoqQuadrangle(StringBuffer const& name, StringBuffer const& quadrant,
                             DoqInternalLatLong northwest, DoqInternalLatLong southeast,
                             DoqHeader::ImageDate const& produced)
    : DoqItemProperty(Codec::Quadrangle) {
  append(*this, DoqStringProperty(DoqLocal::QuadrangleNameText, name));
  if (!quadrant.isZero())
    append(*this, DoqStringProperty(DoqLocal::QuadrantText, quadrant));
  appendProperty(&northwest);
  appendProperty(&southeast);
  append(*this, DoqDateProperty(Codec::ProductionDate, produced));
}

Text* DoqQuadrangle::quadrangleName() const {
  return copyOfNamed<Text>(*this, DoqLocal::QuadrangleNameText);
}

Text* DoqQuadrangle::quadrant() const {
  return copyOfNamed<Text>(*this, DoqLocal::QuadrantText);
}

LatLon* DoqQuadrangle::northwestLatLon() const {
  return copyOfNamed<LatLon>(*this, DoqLocal::NorthwestText);
}

LatLon* DoqQuadrangle::southeastLatLon() const {
  return copyOfNamed<LatLon>(*this, DoqLocal::SoutheastText);
}

Date* DoqQuadrangle::productionDate() const {
  return copyOfNamed<Date>(*this, DoqLocal::nameText(Codec::ProductionDate));
}

// Any kind of member fits here; the name alone decides.
FormatCodecPropertyInterface* DoqQuadrangle::findProperty(unsigned int nameText) const {
  return copyOfNamed<FormatCodecPropertyInterface>(*this, nameText);
}

DoqStateList::DoqStateList(std::span<StringBuffer const> states)
    : DoqItemProperty(Codec::States) {
  for (StringBuffer const& state : states)
    append(*this, DoqStringProperty(DoqLocal::StateText, state));
}

Text* DoqStateList::state(int index) const {
  return copyOf(memberAt<Text>(*this, index));
}

DoqNationList::DoqNationList(std::span<StringBuffer const> nations)
    : DoqItemProperty(Codec::Nations) {
  for (StringBuffer const& nation : nations)
    append(*this, DoqStringProperty(DoqLocal::NationText, nation));
}

Text* DoqNationList::nation(int index) const {
  return copyOf(memberAt<Text>(*this, index));
}

Text* DoqDatum::horizontalDatum() const {
  return copyOfNamed<Text>(*this, DoqLocal::DatumNameText);
}

Point* DoqDatum::origin() const {
  return copyOfNamed<Point>(*this, DoqLocal::OriginText);
}

Point* DoqDatum::NWCorner() const {
  return copyOfNamed<Point>(*this, DoqLocal::NWCornerText);
}

Point* DoqDatum::NECorner() const {
  return copyOfNamed<Point>(*this, DoqLocal::NECornerText);
}

Point* DoqDatum::SECorner() const {
  return copyOfNamed<Point>(*this, DoqLocal::SECornerText);
}

Point* DoqDatum::SWCorner() const {
  return copyOfNamed<Point>(*this, DoqLocal::SWCornerText);
}

FormatCodecPropertyInterface* DoqDatum::findProperty(unsigned int nameText) const {
  return copyOfNamed<FormatCodecPropertyInterface>(*this, nameText);
}

// Texts and points are walked in step, five of each, so the list below must keep the order of
// Points: points[3] becomes the south-east corner. The id goes to DoqDatum, which is a DoqProperty
// already.
DoqInternalDatum::DoqInternalDatum(Codec::DoqPropertyId id, StringBuffer const& name,
                                   Points const& points)
    : CodecProperty(DoqItem(id).facts(), id) {
  append(*this, DoqStringProperty(DoqLocal::DatumNameText, name));
  auto point = points.begin();
  for (auto const text :
       {DoqLocal::OriginText, DoqLocal::NWCornerText, DoqLocal::NECornerText,
        DoqLocal::SECornerText, DoqLocal::SWCornerText})
    append(*this, DoqCoordinatePair(text, *point++));
}

// The identifier must stay at index 0 and the date at 1, as the accessors below go by position.
DoqImageId::DoqImageId(StringBuffer const& identifier, DoqHeader::ImageDate const& date)
    : DoqItemProperty(DoqLocal::SourceImageText) {
  append(*this, DoqStringProperty(DoqLocal::ImageIdText, identifier));
  append(*this, DoqDateProperty(DoqLocal::ImageDateText, date));
}

Text* DoqImageId::imageId() const { return copyOf(memberAt<Text>(*this, 0)); }

Date* DoqImageId::imageDate() const { return copyOf(memberAt<Date>(*this, 1)); }

// Looks at the entry in place and clones just the member asked for.
Text* DoqImageIdList::imageId(int index) const {
  auto const* const image = memberAt<DoqImageId>(*this, index);
  return image ? image->imageId() : nullptr;
}

Date* DoqImageIdList::imageDate(int index) const {
  auto const* const image = memberAt<DoqImageId>(*this, index);
  return image ? image->imageDate() : nullptr;
}

// Runs to the longer span: 3 identifiers and 1 date give three images, each with dates[0]. Beside
// a filled span an empty one breaks the indexing, as its size() - 1 wraps round; two empty ones
// give an empty list.
DoqInternalImageIdList::DoqInternalImageIdList(
    std::span<StringBuffer const> identifiers,
    std::span<DoqHeader::ImageDate const> dates) {
  for (std::size_t i = 0; i < std::max(identifiers.size(), dates.size()); ++i)
    append(*this, DoqImageId(identifiers[std::min(i, identifiers.size() - 1)],
                             dates[std::min(i, dates.size() - 1)]));
}

bool DoqCorrelation::hasCoordinateSystemDescription() const {
  return coordinateSystem_.has_value();
}

// Gives an empty text when none was set; hasCoordinateSystemDescription tells that from a text set
// to empty.
void DoqCorrelation::getCoordinateSystemDescription(StringBuffer& text) const {
  text = coordinateSystem_.value_or(StringBuffer());
}

void DoqCorrelation::setCoordinateSystemDescription(StringBuffer const& text) {
  coordinateSystem_ = text;
}
