#pragma once

/// Binary records and text lines of side files.
class CorrelationUtils {
 public:
  /// Swaps the bytes of the numbers in a record of segment kind 0 to 19.
  static void swab_segment(char* record, int segment);
  /// Walks a layout such as "2cs4c20d" and swaps the numbers in the record: `c` skips a
  /// byte, `s`, `l` and `d` are numbers of 2, 4 and 8 bytes, brackets group. Moves
  /// `record` past the end and answers where in the layout it stopped, null at an unknown
  /// code.
  static unsigned char* DecodeSequence(unsigned char* layout, int times,
                                       unsigned char** record);

  static void swabns(unsigned short* values, int count);
  static void swabnl(unsigned int* values, int count);
  static void swabnd(double* values, int count);
  static void swabn(unsigned short* values, unsigned short count);
  static unsigned short swab1(unsigned short value);
  static unsigned int swab1l(unsigned int value);

  /// The start of the next line, null when the text has no line end.
  static char const* getNextWordPtr(char const* text);
  /// Copies a line without its end to `line`, which must be as large as the text, and
  /// moves `text` to the next one. False at the end of the text.
  static bool returnALine(char*& text, char*& line);
};
