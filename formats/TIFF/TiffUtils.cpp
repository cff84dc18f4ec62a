#include "formats/TIFF/TiffUtils.h"

#include <algorithm>

namespace {

template <typename Value>
void reverseBytes(Value& value) {
  auto* const bytes = reinterpret_cast<unsigned char*>(&value);
  std::reverse(bytes, bytes + sizeof value);
}

template <typename Value>
void reverseAll(Value* values, int count) {
  for (int i = 0; i < count; ++i) reverseBytes(values[i]);
}

}  // namespace

void TiffUtils::swabnd(double* values, int count) { reverseAll(values, count); }
void TiffUtils::swabnl(unsigned int* values, int count) { reverseAll(values, count); }
void TiffUtils::swabns(unsigned short* values, int count) { reverseAll(values, count); }

void TiffUtils::swabn(unsigned short* values, unsigned short count) {
  reverseAll(values, count);
}

unsigned int TiffUtils::swab1l(unsigned int value) {
  reverseBytes(value);
  return value;
}

unsigned short TiffUtils::swab1(unsigned short value) {
  reverseBytes(value);
  return value;
}
