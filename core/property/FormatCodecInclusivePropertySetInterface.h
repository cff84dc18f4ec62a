#pragma once

#include "core/property/FormatCodecPropertyInterface.h"
#include "core/property/PropertyArray.h"

namespace Orvi {

/// A property made of members that all apply.
class FormatCodecInclusivePropertySetInterface : public FormatCodecPropertyInterface {
 public:
  ~FormatCodecInclusivePropertySetInterface() override;

  virtual int getNumProperties() const;
  /// The member in that slot, still owned by the set. `index` is below the count.
  virtual FormatCodecPropertyInterface* getProperty(int index) const;

  /// Stores a clone in place of a member, or after the last one; else changes nothing.
  void setProperty(int index, FormatCodecPropertyInterface* property);
  /// Stores a clone after the last member.
  void appendProperty(FormatCodecPropertyInterface* property);

 protected:
  FormatCodecInclusivePropertySetInterface();
  explicit FormatCodecInclusivePropertySetInterface(int capacity);
  FormatCodecInclusivePropertySetInterface(
      FormatCodecInclusivePropertySetInterface const& other);
  FormatCodecInclusivePropertySetInterface& operator=(
      FormatCodecInclusivePropertySetInterface const& other) = delete;

 private:
  PropertyArray members_;
};

}  // namespace Orvi
