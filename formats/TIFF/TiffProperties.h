#pragma once

#include <cstdint>
#include <vector>

#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecAssociation.h"
#include "core/property/FormatCodecDataOrganization.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecExclusivePropertySetInterface.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecStringProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "formats/TIFF/TiffProperty.h"

/// One choice of TiffCompression.
class TiffCompressionType : public Orvi::FormatCodecPropertyInterface,
                            public TiffProperty {
 public:
  enum Compression : std::int32_t {
    None = 0,
    RunLengths = 1,
    WordAlignedRunLengths = 2,
    Group3 = 3,
    Group4 = 4,
    Lzw = 5,
    PackBits = 6,
    Jpeg = 7,
    Deflate = 8,
  };

  explicit TiffCompressionType(Compression type);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffCompressionType(*this);
  }
  bool write(tiff* file) const override;

  Compression type() const { return type_; }
  /// The type of a Compression tag; None for one that isn't offered.
  static Compression fromTag(int tag);
  int tag() const;

 private:
  Compression type_;
};

class TiffCompression : public Orvi::FormatCodecExclusivePropertySetInterface,
                        public TiffProperty {
 public:
  /// Offers what suits such a frame, and selects `type` if it is among that.
  TiffCompression(int bitsPerPixel, unsigned short photometric,
                  unsigned short samplesPerPixel, TiffCompressionType::Compression type,
                  bool forWriting, bool lzwAllowed);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffCompression(*this);
  }
  bool write(tiff* file) const override;

  TiffCompressionType::Compression getCompressionType(int index) const;
  /// False when it isn't offered.
  bool selectCompression(TiffCompressionType::Compression type);
};

class TiffDataOrganization : public Orvi::FormatCodecDataOrganization,
                             public TiffProperty {
 public:
  /// The sides of tiles must be multiples of `tileMultiple`.
  TiffDataOrganization(Organization organization, int tileMultiple);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffDataOrganization(*this);
  }
  bool setOrganization(Organization organization) override;
  /// Tiles are square: the height is ignored.
  bool setTileDimensions(int width, int height) override;
  /// To be called after the compression is written, which the rows of a strip depend on.
  bool write(tiff* file) const override;

  void setOrganizationAllowance(Organization organization, bool allowed);

 private:
  bool* allowance(Organization organization);

  int tileMultiple_;
  bool tilesAllowed_ = true;
  bool stripsAllowed_ = true;
  bool singleStripAllowed_ = true;
};

class TiffDensity : public Orvi::FormatCodecDensity, public TiffProperty {
 public:
  TiffDensity(double const& x, double const& y, Units units);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffDensity(*this);
  }
  int getCapabilty() const override;
  bool write(tiff* file) const override;
};

class TiffAssociation : public Orvi::FormatCodecAssociation, public TiffProperty {
 public:
  explicit TiffAssociation(AssociationType type);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffAssociation(*this);
  }
  bool write(tiff* file) const override;
};

/// The fourth sample of the pixels is their alpha.
class TiffTransparency : public Orvi::FormatCodecTransparency, public TiffProperty {
 public:
  TiffTransparency();

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffTransparency(*this);
  }
  bool write(tiff* file) const override;
};

class TiffPhotometricInterpretation
    : public Orvi::FormatCodecExclusivePropertySetInterface,
      public TiffProperty {
 public:
  enum Interpretation : std::int32_t { MinIsWhite = 0, MinIsBlack = 1 };

  explicit TiffPhotometricInterpretation(Interpretation interpretation);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffPhotometricInterpretation(*this);
  }
  bool write(tiff* file) const override;

  Interpretation photometricInterpretation() const;
};

/// Which bit of a byte is the first pixel.
class TiffFillOrder : public Orvi::FormatCodecExclusivePropertySetInterface,
                      public TiffProperty {
 public:
  enum Order : std::int32_t { HighestBitFirst = 0, LowestBitFirst = 1 };

  explicit TiffFillOrder(Order order);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffFillOrder(*this);
  }
  bool write(tiff* file) const override;

  Order fillOrder() const;
};

/// Densities of the grey levels, as the file stores them.
class TiffGrayResponseCurve : public Orvi::FormatCodecPropertyInterface,
                              public TiffProperty {
 public:
  TiffGrayResponseCurve();

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffGrayResponseCurve(*this);
  }
  virtual int responseLevels() const;
  /// The levels divided by the divisor.
  virtual void getResponseLevels(float* levels) const;
  virtual void setResponseLevels(int count, unsigned short const* levels, int divisor);
  virtual unsigned short tenthDivisor() const;
  virtual unsigned short const* unscaledData() const;
  bool write(tiff* file) const override;

 private:
  std::vector<std::uint16_t> levels_;
  int divisor_ = 1;
};

/// A text of the file, such as its author.
class TiffText : public Orvi::FormatCodecStringProperty, public TiffProperty {
 public:
  /// Null gives the default text.
  TiffText(TiffFormatCodec::TiffId id, Orvi::StringBuffer const* text);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffText(*this);
  }
  /// Takes plain 8-bit texts only.
  bool setValue(Orvi::StringBuffer const& text) override;
  bool write(tiff* file) const override;
};

/// The smallest and largest pixel value.
class TiffSampleRange : public Orvi::FormatCodecInclusivePropertySetInterface,
                        public TiffProperty {
 public:
  TiffSampleRange();

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffSampleRange(*this);
  }
  virtual void getRange(unsigned short& minimum, unsigned short& maximum) const;
  virtual bool setRange(unsigned short minimum, unsigned short maximum);
  bool write(tiff* file) const override;
};

/// What a file tells about the page that its frame is.
class TiffPageInformation : public Orvi::FormatCodecInclusivePropertySetInterface,
                            public TiffProperty {
 public:
  /// Null leaves a text empty and a position 0. So do values out of range.
  TiffPageInformation(Orvi::StringBuffer const* documentName,
                      Orvi::StringBuffer const* pageName, int pageNumber, int numPages,
                      double const* x, double const* y);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffPageInformation(*this);
  }
  // These answer whether there is anything but the default.
  virtual bool getDocumentName(Orvi::StringBuffer& name) const;
  virtual bool getPageName(Orvi::StringBuffer& name) const;
  virtual bool getPageNumber(int& number) const;
  virtual bool getPosition(double& x, double& y) const;
  /// Nothing is written.
  bool write(tiff* file) const override;
};

class TiffSampleFormatProperty : public Orvi::FormatCodecSampleFormatProperty {
 public:
  explicit TiffSampleFormatProperty(SampleFormat format);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffSampleFormatProperty(*this);
  }
  virtual bool write(tiff* file) const;
};

// Members of the properties above. Names and descriptions are numbers of texts.

class TiffVoidProperty : public Orvi::FormatCodecPropertyInterface {
 public:
  TiffVoidProperty(int name, int description);
  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffVoidProperty(*this);
  }
};

class TiffIntProperty : public Orvi::FormatCodecIntProperty {
 public:
  TiffIntProperty(unsigned int name, unsigned int description, int minimum, int maximum,
                  int defaultValue);
  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffIntProperty(*this);
  }
};

class TiffStringProperty : public Orvi::FormatCodecStringProperty {
 public:
  TiffStringProperty(unsigned int name, unsigned int description);
  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffStringProperty(*this);
  }
  void setDefaultValue(Orvi::StringBuffer const& text);
  void setMaxStringBytes(int bytes);
};

class TiffDoubleProperty : public Orvi::FormatCodecDoubleProperty {
 public:
  TiffDoubleProperty(unsigned int name, unsigned int description);
  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffDoubleProperty(*this);
  }
  void setDefaultValue(double value);
  void setLimits(double minimum, double maximum);
};
