#include <algorithm>
#include <array>
#include <iterator>

#include "formats/QBTIFF/QBTiffFormatCodec.h"
#include "formats/TIFF/TiffTexts.h"

namespace {

/// Those of the TIFF codec, but for the names of the codec itself.
constexpr auto texts = [] {
  std::array<TextTable::Text, std::size(tiffTexts)> own{};
  std::ranges::transform(tiffTexts, own.begin(), [](TextTable::Text text) {
    text.number += QBTiffFormatCodec::textsAfterTiff;
    if (text.number == QBTiffFormatCodec::facts.nameText) text.text = "Multi-band TIFF";
    if (text.number == QBTiffFormatCodec::facts.descriptionText)
      text.text = "Satellite images in TIFF files, one frame for each band";
    return text;
  });
  return own;
}();
TextTable const english("en", texts);

}  // namespace
