/*
 * Makes up each text from its number, so that a codec can ask for texts without a real table of
 * them.
 */
#pragma once

#include <string>

#include "formats/common/text/PropertyStringProviderInterface.h"

namespace testsupport {

/// Knows every text: number 104 is "text 104".
class NumberedTexts : public Orvi::PropertyStringProviderInterface {
 public:
  bool getString(Orvi::StringBuffer const&, unsigned int number,
                 Orvi::StringBuffer& text) const override {
    std::string const words = "text " + std::to_string(number);
    // The count takes in the closing zero: "text 104" is passed as 9 characters.
    text.set(static_cast<int>(words.size() + 1),
             reinterpret_cast<unsigned char const*>(words.c_str()),
             Orvi::StringBuffer::CharacterType(1));
    return true;
  }
};

}  // namespace testsupport
