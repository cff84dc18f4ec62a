/*
 * Fills the set with one correlation per kind of side file: for reading, those that look for files
 * beside the image, for writing, those named after it.
 */
#include "formats/common/geo/CorrelationPropertySetIterator.h"

#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/common/geo/FormatCodecTabCorrelation.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"

CorrelationPropertySetIterator::CorrelationPropertySetIterator(
    Mode mode, Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
    Orvi::FindFileInterface* finder) {
  // Each correlation passed in is a temporary that ends with its append statement.
  auto const append = [this](Orvi::FormatCodecPropertyInterface const& correlation) {
    appendProperty(&correlation);
  };
  if (mode == Read) {
    append(FormatCodecWorldCorrelation(codec, image, finder));
    append(FormatCodecResourceCorrelation(codec, image, finder));
    append(FormatCodecTabCorrelation(codec, image, finder));
  } else {
    append(FormatCodecWorldCorrelation(image));
    append(FormatCodecResourceCorrelation(image));
  }
}
