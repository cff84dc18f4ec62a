#pragma once

/// Exchanges the byte order of numbers in place.
class TiffUtils {
 public:
  static void swabnd(double* values, int count);
  static void swabnl(unsigned int* values, int count);
  static void swabns(unsigned short* values, int count);
  static void swabn(unsigned short* values, unsigned short count);
  static unsigned int swab1l(unsigned int value);
  static unsigned short swab1(unsigned short value);
};
