#pragma once

#include "core/property/FormatCodecPropertyInterface.h"
#include "core/property/PropertyArray.h"

namespace Orvi {

/// The list in which frames and descriptors hand out their properties. It owns them:
/// clone what is to outlive it.
class FormatCodecPropertySetIterator {
 public:
  FormatCodecPropertySetIterator();
  explicit FormatCodecPropertySetIterator(int capacity);
  /// Clones all properties; the cursor starts at the first.
  FormatCodecPropertySetIterator(FormatCodecPropertySetIterator const& other);
  FormatCodecPropertySetIterator& operator=(FormatCodecPropertySetIterator const& other) =
      delete;
  virtual ~FormatCodecPropertySetIterator();

  virtual void start();
  virtual void step();
  virtual bool endOfList();
  virtual int numProperties();
  /// The property at the cursor, null at the end.
  virtual FormatCodecPropertyInterface* openProperty();
  /// The first property with that identifier, or null. The cursor stays.
  virtual FormatCodecPropertyInterface* openProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier);
  /// Does nothing: properties stay the list's.
  virtual void closeProperty();

  /// Stores a clone in place of a property, or after the last one; else changes nothing.
  void setProperty(int index, FormatCodecPropertyInterface const* property);
  /// Stores a clone after the last property.
  void appendProperty(FormatCodecPropertyInterface const* property);

 private:
  PropertyArray properties_;
  int cursor_ = 0;
};

}  // namespace Orvi
