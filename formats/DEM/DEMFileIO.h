#pragma once

#include "core/codec/SeekableDataStreamInterface.h"

/// The fields and records of a DEM file, as Fortran reads and writes them. Operations on
/// fields do nothing for a null pointer or a width below 1.
class DEMFileIO {
 public:
  using Stream = Orvi::SeekableDataStreamInterface;
  static constexpr int recordSize = 1024;

  // What is no number reads as 0. Texts get a terminator after their width.
  static void GetString(char const* field, char* text, int width, bool trim);
  static char* CopyBuffer(char* to, char const* from, int maxChars);
  static void GetChar(char const* field, char& out);
  static void GetInt(char const* field, int& out, int width);
  /// Exponents may have a "D".
  static void GetDouble(char const* field, double& out, int width);
  static void GetFloat(char const* field, float& out, int width);
  /// False, and `out` as it was, when the field isn't numeric.
  static bool GetCheckedInt(char const* field, int& out, int width);
  static bool IsFieldNumeric(char const* field, unsigned long width);
  static bool IsFieldBlank(char const* field, unsigned long width);
  static bool IsFloatChar(char c);

  // A number that doesn't fit fills its field with "*". Nothing is terminated.
  static void PutString(char* field, char const* text, int width);
  static char* CopyChars(char* to, char const* from, int maxChars);
  static char* PadBuffer(char* buffer, unsigned long first, unsigned long end);
  static void PutChar(char* field, char c);
  static void PutInt(char* field, int value, int width);
  static void PutDoubleF(char* field, double value, int width, int decimals);
  /// `format` is "F", "E" or "D".
  static void PutDouble(char* field, double value, int width, int decimals, char format);
  static void PutFloat(char* field, float value, int width, int decimals, char format);
  /// The magnitude of the mantissa is 0, or from 0.1 to below 1.
  static void SplitDouble(double value, double& mantissa, int& exponent);

  /// The record after the stream's position, or the one before it. A record ends after
  /// `size` characters or with its line, and is filled up with blanks.
  static bool GetDEMRecord(Stream* stream, char* buffer, bool forward,
                           unsigned long size);
  /// The stream stays where it is.
  static bool GetLastDEMRecord(Stream* stream, char* buffer, unsigned long size);
  static bool PutDEMRecord(Stream* stream, char const* record, unsigned long size);
  /// -1 when there is no line end.
  static long FindEOL(char const* text, unsigned long length);
  static long FindEOLRev(char const* text, unsigned long length);
  /// Moves past blanks. False when nothing else remains.
  static bool FindNonSpace(char*& text, unsigned long& remaining);

  /// Files converted from SDTS have their corner in their name:
  /// "LAT:: 38 15 30.5 N LONG:: 104 45 0 W (SDTS".
  static bool IsSDTSHeader(char const* text, unsigned long& latPos, unsigned long& lonPos,
                           unsigned long& sdtsPos);
  static bool GetSDTSDegrees(char const* text, unsigned long length, double& degrees);
  static bool GetSDTSDouble(char const* text, unsigned long length, double& value,
                            unsigned long& used);
  /// Deletes the characters from `first` up to `end`.
  static void TrimSDTSLatLon(char* text, unsigned long first, unsigned long end);
};
