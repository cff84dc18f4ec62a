#pragma once

#include <string>

#include "core/base/StringBuffer.h"

/// A text with numbered inserts such as "%1!d!". Inserts of other conversions than %s, %d
/// and %u stay as they are.
class FormatString {
 public:
  static constexpr unsigned int mcnInternalBufferSize = 128;

  FormatString();
  virtual ~FormatString();

  bool setFormat(Orvi::StringBuffer const& format);
  // Each replaces all inserts of that number, and answers whether there was one.
  bool substituteVariable(unsigned int number, int value);
  bool substituteVariable(unsigned int number, unsigned int value);
  bool substituteVariable(unsigned int number, double value);
  bool substituteVariable(unsigned int number, char value);
  bool substituteVariable(unsigned int number, char const* value);
  bool substituteVariable(unsigned int number, Orvi::StringBuffer const& value);
  bool getString(Orvi::StringBuffer& text) const;

  // These answer false and change nothing.
  bool getFormat(unsigned int number, char* buffer, unsigned int size) const;
  bool getParameterString(unsigned int number, char* buffer, unsigned int size) const;
  bool replaceFormatWithVariable(unsigned int number, char const* value);
  bool replaceSubstring(char const* from, char const* to);

 private:
  bool substitute(unsigned int number, char conversion, std::string const& value);

  std::string text_;  // UTF-8
  bool held_ = false;
};
