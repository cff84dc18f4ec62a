/*
 * Declares a text property whose value can be replaced while its default and byte limit stay as
 * constructed.
 */
#pragma once

#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecStringProperty : public FormatCodecPropertyInterface {
 public:
  FormatCodecStringProperty(StringBuffer const& text, int maximumStringBytes);

  FormatCodecPropertyInterface* clone() const override;
  virtual bool getDefaultValue(StringBuffer& text);
  virtual bool getValue(StringBuffer& text) const;
  /// Stores any text; answers whether it holds data.
  virtual bool setValue(StringBuffer const& text);
  virtual int maximumStringBytes() const;
  virtual int getStringType() const;

 protected:
  StringBuffer defaultValue_;
  StringBuffer value_;
  // Reported to callers only: the constructor and setValue() store text without measuring it
  // against this limit.
  int maximumStringBytes_;
  int stringType_ = 0;
};

}  // namespace Orvi
