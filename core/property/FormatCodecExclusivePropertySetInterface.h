#pragma once

#include "core/property/FormatCodecInclusivePropertySetInterface.h"

namespace Orvi {

/// A property made of choices, one of which is selected.
class FormatCodecExclusivePropertySetInterface
    : public FormatCodecInclusivePropertySetInterface {
 public:
  ~FormatCodecExclusivePropertySetInterface() override;

  virtual int getDefaultPropertyIndex() const;
  virtual int getSelectedIndex() const;
  /// Stored unchecked.
  virtual void setSelectedIndex(int index);

 protected:
  FormatCodecExclusivePropertySetInterface();
  explicit FormatCodecExclusivePropertySetInterface(int capacity);
  FormatCodecExclusivePropertySetInterface(
      FormatCodecExclusivePropertySetInterface const& other);

  // Set by the codec that builds the set.
  int defaultIndex_ = 0;
  int selectedIndex_ = 0;
};

}  // namespace Orvi
