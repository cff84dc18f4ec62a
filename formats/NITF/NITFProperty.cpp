/*
 * Maps a property's id to the number of its name's text and tells whether the property can be
 * asked for by name. One constant table feeds it all: nameOf searches it, and the public functions
 * take what they need from the entry found. The flag in an entry bars only the name itself;
 * nameTextOf gives the number for barred ids too.
 */
#include "formats/NITF/NITFProperty.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/SameName.h"

namespace NITFLocal {

namespace {

using enum NITFProperty::NITFPropertyId;
using Orvi::StringBuffer;

struct Name {
  NITFProperty::NITFPropertyId id;
  unsigned int text;
  bool canBeAskedFor = true;
};

// Searched from the front, so the order is free, but of two entries with one id only the first
// would count. A new entry must leave the number behind its own free for the description.
constexpr Name names[] = {
    {FileVersion, 24104},
    {ComplexityLevel, 24106},
    {OriginatingStation, 24108},
    {FileDateTime, 24110},
    {FileTitle, 24114},
    {FileBackgroundColor, 24116},
    {OriginatorName, 24118},
    {OriginatorPhone, 24120},
    {ImageSegmentCount, 24256, false},
    {FrameRepresentation, 24258},
    {ImageSegmentIndex, 24260, false},
    {ImageDateTime, 24122},
    {ImageIdentifier1, 24124},
    {ImageIdentifier2, 24126},
    {TargetIdentifier, 24128},
    {ImageRepresentation, 24130},
    {ImageCategory, 24132},
    {CommentCount, 24134},
    {Comments, 24136},
    {ImageMode, 24158},
    {ImageCompression, 24160},
    {CompressionRate, 24242, false},
    {BlocksPerRow, 24138},
    {BlocksPerColumn, 24140},
    {BlockWidth, 24142},
    {BlockHeight, 24144},
    {ActualBitsPerPixel, 24146},
    {BitsPerSample, 24148},
    {DisplayLevel, 24150},
    {AttachmentLevel, 24152},
    {ImageLocation, 24154},
    {Magnification, 24156},
    {RPC00B, 24246, false},
    {USE00A, 24248, false},
    {STDIDC, 24250, false},
    {ICHIPB, 24252, false},
    {Transparency, 24166, false},
    {NoDataValue, 24168, false},
    {CornerCorrelation, 24112, false},
    {RationalCorrelation, 24254, false},
    {ValueFormat, 24170, false},
    {Association, 24172, false},
    {TextSegment, 24244},
};

// An id without an entry, such as CategoryValue, gets text 0 and can't be asked for.
Name nameOf(NITFProperty::NITFPropertyId id) {
  auto const found = std::ranges::find(names, id, &Name::id);
  return found != std::end(names) ? *found : Name{id, 0, false};
}

}  // namespace

unsigned int nameTextOf(NITFProperty::NITFPropertyId id) { return nameOf(id).text; }

bool getPropertyName(NITFProperty::NITFPropertyId id, StringBuffer& name) {
  Name const found = nameOf(id);
  if (found.canBeAskedFor) name = CodecSupport::codecText(found.text);
  return found.canBeAskedFor;
}

// An id that can't be asked for matches no name, not even an empty one, as the comparison is then
// skipped.
bool isPropertyName(NITFProperty::NITFPropertyId id, StringBuffer const& name) {
  StringBuffer own;
  return getPropertyName(id, own) && isSameString(own, name);
}

bool isSameString(StringBuffer const& a, StringBuffer const& b) {
  return CodecSupport::sameTextAndWidth(a, b);
}

}  // namespace NITFLocal
