/*
 * Fills numbered inserts such as %1!d! in a format that is held as UTF-8. setFormat stores the
 * text, substituteVariable replaces inserts in it, and getString converts the result back.
 * Substitution changes the stored text itself, so to fill the same format with other values it
 * must be set again.
 */
#include "formats/common/text/FormatString.h"

#include <string_view>

FormatString::FormatString() = default;
FormatString::~FormatString() = default;

bool FormatString::setFormat(Orvi::StringBuffer const& format) {
  text_ = format.toUtf8();
  // A format without data isn't held: getString then answers false and leaves its argument alone.
  held_ = format.numDataBytes() > 0;
  return held_;
}

bool FormatString::substituteVariable(unsigned int number, int value) {
  bool const asSigned = substitute(number, 'd', std::to_string(value));
  // The format may use either conversion: -1 fills %1!d! with -1 and %1!u! with 4294967295, where
  // int has 32 bits. asSigned stands last, else a match for d would skip u.
  return substitute(number, 'u', std::to_string(static_cast<unsigned int>(value))) ||
         asSigned;
}

bool FormatString::substituteVariable(unsigned int number, unsigned int value) {
  bool const asSigned = substitute(number, 'd', std::to_string(static_cast<int>(value)));
  return substitute(number, 'u', std::to_string(value)) || asSigned;
}

bool FormatString::substituteVariable(unsigned int, double) { return false; }

bool FormatString::substituteVariable(unsigned int number, char value) {
  // Goes in as a number: the letter A fills %1!d! with 65.
  return substituteVariable(number, static_cast<int>(value));
}

bool FormatString::substituteVariable(unsigned int number, char const* value) {
  return substitute(number, 's', value ? value : "");
}

bool FormatString::substituteVariable(unsigned int number,
                                      Orvi::StringBuffer const& value) {
  return substitute(number, 's', value.toUtf8());
}

bool FormatString::getString(Orvi::StringBuffer& text) const {
  if (held_) text = Orvi::StringBuffer::fromUtf8(text_);
  return held_;
}

bool FormatString::getFormat(unsigned int, char*, unsigned int) const { return false; }
bool FormatString::getParameterString(unsigned int, char*, unsigned int) const {
  return false;
}
bool FormatString::replaceFormatWithVariable(unsigned int, char const*) { return false; }
bool FormatString::replaceSubstring(char const*, char const*) { return false; }

bool FormatString::substitute(unsigned int number, char conversion,
                              std::string const& value) {
  // The mark after the number keeps 1 from matching the start of %12!d!.
  std::string const insert = '%' + std::to_string(number) + '!' + conversion + '!';
  bool found = false;
  for (std::size_t at = 0; (at = text_.find(insert, at)) != std::string::npos;
       found = true) {
    text_.replace(at, insert.size(), value);
    // Goes on behind the value, else a value that contains the insert would be replaced without
    // end.
    at += value.size();
  }
  return found;
}
