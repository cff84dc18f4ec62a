#pragma once

#include "core/property/FormatCodecBooleanProperty.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/CodecProperty.h"

class JfifPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  using FormatCodecPropertySetIterator::FormatCodecPropertySetIterator;
};

/// What the properties that only this format has are known by.
class JfifProperty {
 public:
  virtual ~JfifProperty() = default;
  virtual int jfifId() const = 0;
};

/// Whole numbers of 16 bits.
class JfifDensity
    : public CodecSupport::CodecProperty<JfifDensity, Orvi::FormatCodecDensity> {
 public:
  JfifDensity();

  /// Drops their fractions. False when what remains doesn't fit.
  bool setValues(double x, double y) override;
  int getCapabilty() const override;
  virtual bool setValues(unsigned short x, unsigned short y);
};

/// The quality, from 0 to 100. A file that is given none is written with 75.
class JfifCompression
    : public CodecSupport::CodecProperty<JfifCompression, Orvi::FormatCodecIntProperty> {
 public:
  JfifCompression();
};

class JfifComment
    : public CodecSupport::CodecProperty<JfifComment, Orvi::FormatCodecStringProperty>,
      public JfifProperty {
 public:
  JfifComment(Orvi::StringBuffer const& text, int maximumBytes);

  int jfifId() const override;
};

class JfifProgressiveOutput
    : public CodecSupport::CodecProperty<JfifProgressiveOutput,
                                         Orvi::FormatCodecBooleanProperty>,
      public JfifProperty {
 public:
  JfifProgressiveOutput();

  int jfifId() const override;
};

namespace JfifLocal {

/// The same bytes in the same character type.
bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);
/// A copy of the first property whose name is that same string, or null.
CodecSupport::Property propertyNamed(JfifPropertySetIterator& set,
                                     Orvi::StringBuffer const& name);

}  // namespace JfifLocal
