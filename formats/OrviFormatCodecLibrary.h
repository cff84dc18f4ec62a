#pragma once

#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "formats/common/text/PropertyStringProviderInterface.h"

/// The table of the built-in codecs, in the order in which they are asked about a file.
class OrviFormatCodecLibrary {
 public:
  enum AvailableFormats : int {
    Jfif = 0,
    Png = 1,
    Tiff = 2,
    Bmp = 3,
    Cals = 4,
    Didorez = 5,
    Ig4 = 6,
    Pict = 7,
    Rlc = 8,
    Targa = 9,
    Pcx = 10,
    Flic = 11,
    Gif = 12,
    QBTiff = 13,
    AAIGrid = 14,
    BAIGrid = 15,
    DDS = 16,
    Dem = 17,
    Doq = 18,
    Dted = 19,
    Ecw = 20,
    EXR = 21,
    FAST = 22,
    HDR = 23,
    Jpeg2000 = 24,
    NITF = 25,
    Psd = 26,
  };

  /// Makes every codec at once.
  static int numberOfCodecs();
  /// Makes none.
  static int numberOfCodecsDelayedInit();
  /// -1 when the format isn't in the table.
  static int getFormatPosition(AvailableFormats format);
  /// These two make the codec on first request; the library keeps it.
  static Orvi::ImageFormatCodec* getFormatCodec(AvailableFormats format);
  static Orvi::ImageFormatCodec* loadFormatCodec(int position);
  /// Also takes it out of the session. -1 deletes all and lets the table be built anew.
  static void unloadFormatCodec(int position);
  /// The caller's own.
  static Orvi::ImageFormatCodec* createImageFormatCodec(AvailableFormats format);
  static Orvi::FormatCodecApiVersionInterface const* getFormatCodecApiVersion(
      int position);
  static Orvi::FormatCodecApiVersionInterface const* findFormatCodecApiVersion(
      AvailableFormats format);
  static void setResourceFileName(wchar_t const* path);
  /// Acts on tables and codecs made afterwards.
  static void setPatentedEncodingSupportEnabled(bool enabled, bool encoding);
  static void registerPropertyStringProvider(
      Orvi::PropertyStringProviderInterface const* provider);
};
