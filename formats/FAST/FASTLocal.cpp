/*
 * Ties property identifiers to the numbers of their texts in one table and looks names up in it.
 * factsOf searches the table, getPropertyName loads the text for the number found, and
 * isPropertyName compares that text with a given name. A name number of 0 means that the
 * identifier has no entry.
 */
#include "formats/FAST/FASTLocal.h"

#include "formats/common/io/OrviFormatsUtility.h"

namespace {

using Id = FASTCustomProperty;

struct Item {
  Id::FASTPropertyId id;
  unsigned int nameText, descriptionText;
  bool isRequired = true;
};

// The numbers after a set's description belong to its choices, which
// FASTVoidProperty::appendChoices counts up from there. ProductType is described by 25203, so its
// four choices take 25204 to 25207, and ProductSize starts at 25208. A longer set would run into
// its neighbour.
constexpr Item items[] = {
    {Id::BandType, 25235, 25236},
    {Id::BandFilename, 25246, 25247, false},
    {Id::ReqId, 25192, 25193},
    {Id::LocationFirst, 25194, 25195},
    {Id::AcquisitionDateFirst, 25196, 25197},
    {Id::LookAngle, 25198, 25199},
    {Id::LocationLast, 25200, 25201},
    {Id::ProductType, 25202, 25203},
    {Id::ProductSize, 25208, 25209},
    {Id::TypeOfProcessing, 25213, 25214},
    {Id::Resampling, 25218, 25219},
    {Id::Bias, 25230, 25231, false},
    {Id::Gain, 25232, 25234, false},
    {Id::MapProjectionType, 25108, 25109},
    {Id::Ellipsoid, 25172, 25173},
    {Id::Datum, 25174, 25175},
    {Id::USGSParams, 25176, 25177, false},
    {Id::ZoneNum, 25178, 25179},
    {Id::CenterPixelNumber, 25180, 25181},
    {Id::CenterLineNumber, 25182, 25183},
    {Id::Offset, 25184, 25185},
    {Id::OrientationAngle, 25186, 25187},
    {Id::SunElevationAngle, 25188, 25189},
    {Id::SunAzimuthAngle, 25190, 25191},
    {Id::Correlation, 25104, 25105, false},
    {Id::Reserved, 25228, 0},
    {Id::Samples, 25106, 25107},
};

}  // namespace

CodecSupport::PropertyFacts FASTLocal::factsOf(Id::FASTPropertyId id) {
  for (Item const& item : items)
    if (item.id == id)
      return {.nameText = item.nameText,
              .descriptionText = item.descriptionText,
              .usage = Orvi::FormatCodecPropertyInterface::CorrelationUsage,
              .isRequired = item.isRequired,
              .isContextSensitive = id == Id::Correlation};
  return {};
}

bool FASTLocal::getPropertyName(Id::FASTPropertyId id, Orvi::StringBuffer& name) {
  unsigned int const text = factsOf(id).nameText;
  if (text != 0) name = CodecSupport::codecText(text);
  return text != 0;
}

// An unknown identifier matches no name, not even an empty one, because the comparison is then
// skipped.
bool FASTLocal::isPropertyName(Id::FASTPropertyId id, Orvi::StringBuffer const& name) {
  Orvi::StringBuffer own;
  return getPropertyName(id, own) && isSameString(own, name);
}

bool FASTLocal::isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b) {
  return OrviFormatsUtility::isSameString(a, b);
}
