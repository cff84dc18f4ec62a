/*
 * Passes each call on to the function of the same name in CorrelationUtils, with its arguments
 * unchanged. The functions with a count return nothing; swab1l and swab1 take one value and return
 * the result.
 */
#include "formats/TIFF/TiffUtils.h"

#include "formats/common/geo/CorrelationUtils.h"

void TiffUtils::swabnd(double* values, int count) {
  CorrelationUtils::swabnd(values, count);
}

void TiffUtils::swabnl(unsigned int* values, int count) {
  CorrelationUtils::swabnl(values, count);
}

void TiffUtils::swabns(unsigned short* values, int count) {
  CorrelationUtils::swabns(values, count);
}

void TiffUtils::swabn(unsigned short* values, unsigned short count) {
  CorrelationUtils::swabn(values, count);
}

unsigned int TiffUtils::swab1l(unsigned int value) {
  return CorrelationUtils::swab1l(value);
}

unsigned short TiffUtils::swab1(unsigned short value) {
  return CorrelationUtils::swab1(value);
}
