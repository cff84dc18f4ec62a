#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>
#include <vector>

#include "core/base/DataBuffer.h"
#include "tests/support/OpenFrame.h"

// For tests of codecs with one bit a pixel.
namespace testsupport {

/// Bytes of the zeros and ones of a text, the first one highest or lowest.
inline std::vector<std::uint8_t> packBits(std::string_view bits,
                                          bool isLowFirst = false) {
  std::vector<std::uint8_t> bytes;
  int count = 0;
  for (char const bit : bits) {
    if (bit == ' ') continue;
    if (count % 8 == 0) bytes.push_back(0);
    if (bit == '1') bytes.back() |= isLowFirst ? 1 << count % 8 : 0x80 >> count % 8;
    ++count;
  }
  return bytes;
}

/// What a frame delivers to a reader that goes on after errors.
struct BitonalRows {
  static constexpr int otherError = -1;

  explicit BitonalRows(OpenFrame const& frame) {
    auto const rows = frame.rowIterator();
    rows->beginReadingRows();
    Orvi::DataBuffer row(std::max(rows->rowBytes(), 1));
    for (int i = 0; i < rows->numRows(); ++i) {
      if (i > 0 && !rows->incrementRowPointer()) ++refusedSteps;
      std::fill_n(row.dataPtr(), row.numBytes(), 0xEE);
      if (auto const thrown = thrownBy([&] { rows->getRow(&row); })) {
        auto* const numbered = dynamic_cast<Orvi::FormatCodecException*>(thrown.get());
        errors.push_back(numbered ? numbered->getExceptionType() : otherError);
      }
      bytes.insert(bytes.end(), row.dataPtr(), row.dataPtr() + rows->rowBytes());
    }
    rows->doneReadingRows();
  }

  std::vector<std::uint8_t> bytes;
  std::vector<int> errors;  // one for each row that threw
  int refusedSteps = 0;
};

}  // namespace testsupport
