/*
 * Turns what a usable coverage knows about itself into the properties of its frame. The iterator's
 * constructor drives it all: it builds each property from the dataset and appends it, leaving out
 * those that don't apply. The data type decides how cells without data are told: 8-bit coverages
 * have alphas, wider ones a key colour and a no-data value. Names and descriptions are mostly
 * numbers of texts, while the labels of classes bring their own strings.
 */
#include "formats/BAIGrid/BAIGridProperties.h"

#include <array>
#include <bit>

#include "formats/common/geo/CorrelationCSInfo.h"

namespace {

using Info = CorrelationCSInfo;

// The datum is used as an index, so the table needs one entry for each value of BAIGrid::Datum, in
// the same order: NAD27 = 2 picks the third.
Info::ReferenceDatum referenceDatum(BAIGrid::Datum datum) {
  constexpr Info::ReferenceDatum datums[] = {
      Info::UnknownDatum, Info::NAD83,       Info::NAD27,     Info::WGS72,
      Info::WGS84,        Info::OldHawaiian, Info::PuertoRico};
  return datums[static_cast<int>(datum)];
}

// UTM and state plane can be described only with a zone. Without one they fall through to the
// unknown description, as the other projections do, but the datum is still passed on.
Orvi::StringBuffer describe(BAIGridProjection const& projection) {
  Orvi::StringBuffer text;
  Info::ReferenceDatum const datum = referenceDatum(projection.getDatum());
  BAIGrid::Projection const type = projection.getType();
  if (type == BAIGrid::Projection::Geographic)
    Info::getDescGeo(text, datum);
  else if (type == BAIGrid::Projection::UTM && projection.hasZone())
    Info::getDescZoneNum(text, datum, Info::UTM, projection.getZone());
  else if (type == BAIGrid::Projection::StatePlane && projection.hasZone())
    Info::getDescZoneNum(text, datum, Info::StatePlane, projection.getZone());
  else
    Info::getDescUnknown(text, datum);
  return text;
}

// The choice between palette and grey must agree with formatOf in BAIGridReadFile.cpp, which gives
// the frame a palette under the same condition.
Orvi::FormatCodecTransparency::Model transparencyModel(BAIGridDataset const& coverage) {
  using Transparency = Orvi::FormatCodecTransparency;
  if (coverage.getDataType() != BAIGridDataset::Unsigned8) return Transparency::KeyColors;
  return coverage.getPaletteTable() ? Transparency::PaletteAlphas
                                    : Transparency::GrayAlphas;
}

// Makes one string property for each class: its text is what the class stands for, and the cell
// value serves as both name and description.
BAIGridInclusivePropertySet labelsOf(BAIGridDataset const& coverage) {
  BAIGridInclusivePropertySet labels(22122, 22123);
  for (auto const& [value, text] : coverage.getDiscreteAttributes()) {
    Orvi::AsciiStringBuffer const name(value.c_str());
    BAIGridStringProperty label(Orvi::AsciiStringBuffer(text.c_str()), name, name);
    labels.appendProperty(&label);
  }
  return labels;
}

}  // namespace

BAIGridPropertySetIterator::BAIGridPropertySetIterator(BAIGridDataset const* coverage) {
  // The constructors below read the coverage without checking it, so one that isn't usable must
  // stop here.
  if (!coverage->isUsable()) return;
  auto const append = [this](auto const& property) { appendProperty(&property); };
  append(BAIGridCorrelationProperty(coverage));
  append(BAIGridTransparencyProperty(coverage));
  // With 8 bits the transparency property alone tells of cells without data.
  if (coverage->getDataType() != BAIGridDataset::Unsigned8)
    append(BAIGridVoidDataProperty(coverage));
  append(BAIGridSampleFormatProperty(coverage));
  append(BAIGridMinValueProperty(coverage));
  append(BAIGridMaxValueProperty(coverage));
  append(BAIGridMeanValueProperty(coverage));
  append(BAIGridStdDevProperty(coverage));
  // Present only for discrete data, so its value is true whenever it exists.
  if (coverage->isDiscreteData()) append(BAIGridBooleanProperty(true, 22120, 22121));
  if (!coverage->getDiscreteAttributes().empty()) append(labelsOf(*coverage));
}

BAIGridCorrelationProperty::BAIGridCorrelationProperty(BAIGridDataset const* coverage)
    : CodecProperty({.nameText = 22103, .descriptionText = 22104}) {
  double east, north;
  // Only the first corner is wanted, as the insertion point; the other two numbers are filled in
  // and dropped.
  coverage->getGridBounds(insertionPoint_.x, insertionPoint_.y, east, north);
  resolution_ = {coverage->getXResolution(), coverage->getYResolution()};
  imageSize_ = {coverage->getWidth(), coverage->getHeight()};
  BAIGridProjection const* const projection = coverage->getProjection();
  // Size, resolution and insertion point are set by now and hold without a prj.adf; only the
  // description and the units depend on it.
  if (!projection) return;
  hasProjection_ = true;
  projectionText_ = describe(*projection);
  // Unknown units match neither test and leave the member as the base class set it.
  if (projection->getUnits() == BAIGrid::Units::Metres) resolutionUnits_ = Metres;
  if (projection->getUnits() == BAIGrid::Units::Degrees) resolutionUnits_ = Degrees;
}

BAIGridTransparencyProperty::BAIGridTransparencyProperty(BAIGridDataset const* coverage)
    : CodecProperty({22107, 22108, CorrelationUsage, true},
                    transparencyModel(*coverage)) {
  double const noData = coverage->getNoDataValue();
  if (coverage->getDataType() == BAIGridDataset::Unsigned8) {
    std::array<unsigned char, 256> alphas;
    alphas.fill(255);
    // The value is an index here and has to lie between 0 and 255. It makes one entry of 256
    // transparent and leaves the others opaque. copyLine writes 255 for cells that don't fit into
    // 8 bits.
    alphas[static_cast<int>(noData)] = 0;
    // Each takes them under its own model only.
    setPaletteAlphas(alphas.data());
    setGrayAlphas(alphas.data());
  } else if (coverage->getDataType() == BAIGridDataset::Signed16) {
    // The key is the bit pattern of a pixel: -32768 becomes 32768. The step through int is needed
    // because converting a negative double straight to an unsigned type is undefined.
    auto const key = static_cast<unsigned short>(static_cast<int>(noData));
    setKeyColors(1, &key);
  } else {
    // For floats the key is again the bits and not the number: -1 gives 0xBF800000. Narrowing to
    // float comes first, as the cells themselves have 32 bits.
    auto const key = coverage->getDataType() == BAIGridDataset::Float32
                         ? std::bit_cast<unsigned int>(static_cast<float>(noData))
                         : static_cast<unsigned int>(static_cast<int>(noData));
    setKeyColors(1, &key);
  }
}

// In each branch the cast has to match the data type set just before it. For 8 bits no branch
// applies, which is why the iterator doesn't append the property then.
BAIGridVoidDataProperty::BAIGridVoidDataProperty(BAIGridDataset const* coverage)
    : CodecProperty({.nameText = 22118, .descriptionText = 22119, .isRequired = true}) {
  double const noData = coverage->getNoDataValue();
  if (coverage->getDataType() == BAIGridDataset::Signed16) {
    setDataType(ShortType);
    setValue(static_cast<short>(noData));
  } else if (coverage->getDataType() == BAIGridDataset::Signed32) {
    setDataType(IntType);
    setValue(static_cast<int>(noData));
  } else if (coverage->getDataType() == BAIGridDataset::Float32) {
    setDataType(FloatType);
    setValue(static_cast<float>(noData));
  }
}

// The type of the cells in the files decides, not the data type of the pixels, so whole cells
// delivered with 8 bits also count as signed integers.
BAIGridSampleFormatProperty::BAIGridSampleFormatProperty(BAIGridDataset const* coverage)
    : CodecProperty({22105, 22106, CorrelationUsage, true},
                    coverage->getCellType() == BAIGridDataset::FloatCells
                        ? FloatingPoint
                        : SignedInteger) {}

BAIGridBooleanProperty::BAIGridBooleanProperty(bool value, unsigned int nameText,
                                               unsigned int descriptionText)
    : CodecProperty({nameText, descriptionText, CorrelationUsage}, value) {}

BAIGridStringProperty::BAIGridStringProperty(Orvi::StringBuffer const& text,
                                             Orvi::StringBuffer const& name,
                                             Orvi::StringBuffer const& description)
    : CodecProperty({.usage = CorrelationUsage}, text, text.numDataBytes()) {
  // These strings come from the coverage itself, so there are no text numbers to give to the base
  // class.
  name_ = name;
  description_ = description;
}

BAIGridInclusivePropertySet::BAIGridInclusivePropertySet(unsigned int nameText,
                                                         unsigned int descriptionText)
    : CodecProperty({nameText, descriptionText, CorrelationUsage}) {}
