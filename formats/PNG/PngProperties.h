#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/property/FormatCodecBooleanProperty.h"
#include "core/property/FormatCodecColorProperty.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecExclusivePropertySetInterface.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecStringProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "formats/common/CodecProperty.h"
#include "formats/PNG/PngFormatCodec.h"

// The chunks beside the image data. A constructor that takes libpng's structures reads
// the chunk of an open file; `write` sets it in a file whose header and palette are set.
// An error of libpng jumps out of `write`, which therefore holds nothing to destroy.
// Samples are those of the rows, not those of the file.

struct png_struct_def;
struct png_info_def;

class PngPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// What the properties that only this format has are known by.
class PngCustomProperty {
 public:
  virtual ~PngCustomProperty() = default;
  /// Whether the chunk stands before the palette.
  virtual bool writeBefore() { return writeBefore_; }
  virtual void write(png_struct_def* png, png_info_def* info) const = 0;

  PngFormatCodec::PngIdentifier pngId() const { return pngId_; }

 protected:
  explicit PngCustomProperty(PngFormatCodec::PngIdentifier pngId);

 private:
  PngFormatCodec::PngIdentifier pngId_;
  bool writeBefore_;
};

// --- Members of other properties. Texts are given by their numbers.

class PngVoidProperty
    : public CodecSupport::CodecProperty<PngVoidProperty,
                                         Orvi::FormatCodecPropertyInterface> {
 public:
  PngVoidProperty(unsigned int name, unsigned int description);
};

class PngEnumProperty
    : public CodecSupport::CodecProperty<PngEnumProperty,
                                         Orvi::FormatCodecExclusivePropertySetInterface> {
 public:
  /// With room for `count` choices.
  PngEnumProperty(int count, unsigned int name, unsigned int description);
};

class PngDoubleProperty
    : public CodecSupport::CodecProperty<PngDoubleProperty,
                                         Orvi::FormatCodecDoubleProperty> {
 public:
  PngDoubleProperty(double minimum, double maximum, double defaultValue);
  void setStrings(unsigned int name, unsigned int description);
};

class PngIntegerProperty
    : public CodecSupport::CodecProperty<PngIntegerProperty,
                                         Orvi::FormatCodecIntProperty> {
 public:
  PngIntegerProperty(int minimum, int maximum, int defaultValue);
  void setStrings(unsigned int name, unsigned int description);
};

class PngCompressionType
    : public CodecSupport::CodecProperty<PngCompressionType,
                                         Orvi::FormatCodecPropertyInterface> {
 public:
  explicit PngCompressionType(int level);
  /// The level of zlib.
  int type() const { return zlibLevel_; }

 private:
  int zlibLevel_;
};

// --- What other formats have too

class PngTransparency
    : public CodecSupport::CodecProperty<PngTransparency, Orvi::FormatCodecTransparency> {
 public:
  /// With the model that files of this colour type have.
  explicit PngTransparency(int colorType);
  /// With the values of another format's.
  explicit PngTransparency(Orvi::FormatCodecTransparency const& other);
  PngTransparency(png_struct_def* png, png_info_def* info);

  /// Nothing when the file has no place for its model. Of greys and colours, one can be
  /// transparent: the first.
  void write(png_struct_def* png, png_info_def* info) const;
};

class PngDensity
    : public CodecSupport::CodecProperty<PngDensity, Orvi::FormatCodecDensity> {
 public:
  PngDensity();
  PngDensity(png_struct_def* png, png_info_def* info);

  int getCapabilty() const override;
  /// Nothing for values that the file can't hold.
  void write(png_struct_def* png, png_info_def* info) const;
};

class PngBackground
    : public CodecSupport::CodecProperty<PngBackground, Orvi::FormatCodecColorProperty> {
 public:
  PngBackground();
  /// Has no value for a file with an alpha channel.
  PngBackground(png_struct_def* png, png_info_def* info);

  /// Nothing for a pixel of another kind than the file's.
  void write(png_struct_def* png, png_info_def* info) const;
};

/// A choice of the levels 0, 1, 3, 6 and 9 of zlib.
class PngCompression
    : public CodecSupport::CodecProperty<PngCompression,
                                         Orvi::FormatCodecExclusivePropertySetInterface> {
 public:
  static constexpr int defaultLevel = 6;

  explicit PngCompression(int level = defaultLevel);

  /// False for a level that isn't among the choices.
  bool selectCompression(int level);
  /// The level of that choice.
  int getCompressionType(int index) const;
  void write(png_struct_def* png, png_info_def* info) const;
};

// --- What only this format has

class PngGamma
    : public CodecSupport::CodecProperty<PngGamma, Orvi::FormatCodecDoubleProperty>,
      public PngCustomProperty {
 public:
  PngGamma();
  PngGamma(png_struct_def* png, png_info_def* info);

  void write(png_struct_def* png, png_info_def* info) const override;
};

/// The size of a pixel in the subject: width, height and unit (none, metre, radian).
class PngScale
    : public CodecSupport::CodecProperty<PngScale,
                                         Orvi::FormatCodecInclusivePropertySetInterface>,
      public PngCustomProperty {
 public:
  PngScale();
  PngScale(png_struct_def* png, png_info_def* info);

  /// Nothing without a unit.
  void write(png_struct_def* png, png_info_def* info) const override;

 private:
  void setMembers(double width, double height, int unit);
};

/// The place on a page: x, y and unit (pixel, micrometre).
class PngPageOffset
    : public CodecSupport::CodecProperty<PngPageOffset,
                                         Orvi::FormatCodecInclusivePropertySetInterface>,
      public PngCustomProperty {
 public:
  PngPageOffset();
  PngPageOffset(png_struct_def* png, png_info_def* info);

  void write(png_struct_def* png, png_info_def* info) const override;

 private:
  void setMembers(int x, int y, int unit);
};

/// A choice of the four rendering intents.
class PngSRGB
    : public CodecSupport::CodecProperty<PngSRGB,
                                         Orvi::FormatCodecExclusivePropertySetInterface>,
      public PngCustomProperty {
 public:
  PngSRGB();
  PngSRGB(png_struct_def* png, png_info_def* info);

  void setSelectedIndex(int index) override;
  /// With the gamma and the primaries of sRGB.
  void write(png_struct_def* png, png_info_def* info) const override;

 private:
  int intent_ = 0;  // the last valid choice
};

/// Tells that a file has a histogram. It has no entries, and none is written.
class PngHistogram
    : public CodecSupport::CodecProperty<PngHistogram,
                                         Orvi::FormatCodecPropertyInterface>,
      public PngCustomProperty {
 public:
  PngHistogram();

  int numEntries() const { return 0; }
  void setHistogram(int, unsigned short const*) {}
  /// The number of entries copied.
  int getHistogram(int, unsigned short*) const { return 0; }
  void write(png_struct_def*, png_info_def*) const override {}
};

class PngGraySignificantBits
    : public CodecSupport::CodecProperty<PngGraySignificantBits,
                                         Orvi::FormatCodecIntProperty>,
      public PngCustomProperty {
 public:
  explicit PngGraySignificantBits(int bits = 8);
  PngGraySignificantBits(png_struct_def* png, png_info_def* info);

  /// Nothing for 2 and 4.
  void write(png_struct_def* png, png_info_def* info) const override;
};

class PngText
    : public CodecSupport::CodecProperty<PngText, Orvi::FormatCodecStringProperty>,
      public PngCustomProperty {
 public:
  enum Keyword : std::int32_t {
    Title = 0,
    Author = 1,
    Description = 2,
    Copyright = 3,
    CreationTime = 4,
    Software = 5,
    Disclaimer = 6,
    Warning = 7,
    Source = 8,
    Comment = 9,
  };
  static constexpr std::array<char const*, 10> mcpKeywords = {
      "Title",    "Author",     "Description", "Copyright", "Creation Time",
      "Software", "Disclaimer", "Warning",     "Source",    "Comment"};

  /// `text` is its default too. What is no keyword is taken for "Title".
  PngText(Keyword keyword, Orvi::StringBuffer const& text, int maximumBytes);

  /// The keyword as files have it, null for what is none.
  static char const* getString(Keyword keyword);
  Keyword keyword() const { return keyword_; }
  /// An unknown one of the file that the text was read from. It is written while the
  /// text stays the same, unless a copy can't have it.
  void setFileKeyword(std::string_view keyword);
  bool setValue(Orvi::StringBuffer const& text) override;
  /// Makes the value 8-bit text as files have it. False for characters beyond Latin-1.
  bool convertToLatin1();
  /// Nothing unless the value is 8-bit text.
  void write(png_struct_def* png, png_info_def* info) const override;

 private:
  Keyword keyword_;
  std::string fileKeyword_;
};

class PngInterlacing
    : public CodecSupport::CodecProperty<PngInterlacing,
                                         Orvi::FormatCodecBooleanProperty>,
      public PngCustomProperty {
 public:
  explicit PngInterlacing(bool isInterlaced = false);

  void write(png_struct_def* png, png_info_def* info) const override;
};
