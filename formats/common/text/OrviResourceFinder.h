#pragma once

#include "formats/common/text/PropertyStringProviderInterface.h"

/// Turns the number of a text that users see into the text.
class OrviResourceFinder {
 public:
  /// Keeps the first 2047 characters.
  static void setResourceFilePath(wchar_t const* path);
  /// Null withdraws it.
  static void registerPropertyStringProvider(
      Orvi::PropertyStringProviderInterface const* provider);
  /// Without a provider the text is the number.
  static bool formatLoadString(unsigned int number, Orvi::StringBuffer& text);
};
