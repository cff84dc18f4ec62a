/*
 * Sets up the JPEG codec's properties with their names, usages and first values, and finds
 * properties by name. Names count as equal only when `isSameString` says so, and `propertyNamed`
 * relies on that for its search.
 */
#include "formats/JFIF/JfifProperties.h"

#include "formats/common/text/SameName.h"
#include "formats/JFIF/JfifFormatCodec.h"

using CodecSupport::named;

namespace {

bool fitsSixteenBits(double value) { return value > -1 && value < 65536; }

}  // namespace

JfifDensity::JfifDensity()
    : CodecProperty(named(JfifFormatCodec::DensityText, InformationUsage), 1.0, 1.0,
                    AspectRatio) {}

bool JfifDensity::setValues(double x, double y) {
  // The check has to come first, because casting a double that doesn't fit is undefined. The casts
  // also select the 16-bit overload.
  return fitsSixteenBits(x) && fitsSixteenBits(y) &&
         setValues(static_cast<unsigned short>(x), static_cast<unsigned short>(y));
}

bool JfifDensity::setValues(unsigned short x, unsigned short y) {
  return CodecProperty::setValues(x, y);
}

int JfifDensity::getCapabilty() const { return 1; }

JfifCompression::JfifCompression()
    : CodecProperty(named(JfifFormatCodec::QualityText, CompressionUsage), 0, 100, 100) {
  identifier_ = CompressionProperty;
}

JfifComment::JfifComment(Orvi::StringBuffer const& text, int maximumBytes)
    : CodecProperty(named(JfifFormatCodec::CommentText, InformationUsage), text,
                    maximumBytes) {}

int JfifComment::jfifId() const { return 1; }

JfifProgressiveOutput::JfifProgressiveOutput()
    : CodecProperty(named(JfifFormatCodec::ProgressiveText, CompressionUsage), false) {}

int JfifProgressiveOutput::jfifId() const { return 1; }

bool JfifLocal::isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b) {
  return CodecSupport::sameTypeAndBytes(a, b);
}

CodecSupport::Property JfifLocal::propertyNamed(JfifPropertySetIterator& set,
                                                Orvi::StringBuffer const& name) {
  // This moves the set's own position, so a caller that is stepping through the same set loses its
  // place.
  for (set.start(); !set.endOfList(); set.step())
    if (isSameString(set.openProperty()->getName(), name))
      return CodecSupport::Property(set.openProperty()->clone());
  return nullptr;
}
