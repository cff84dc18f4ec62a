#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// Which colour a frame's pixels begin with. Not the ChannelOrder of data models: the
/// numbers differ.
class FormatCodecChannelOrderProperty : public FormatCodecPropertyInterface {
 public:
  enum ChannelOrder : std::int32_t { RedFirst = 0, BlueFirst = 1 };

  explicit FormatCodecChannelOrderProperty(ChannelOrder value);
  FormatCodecChannelOrderProperty(ChannelOrder defaultValue, ChannelOrder value);

  FormatCodecPropertyInterface* clone() const override;
  bool getDefaultValue(ChannelOrder& value) const;
  bool setValue(ChannelOrder value);
  bool getValue(ChannelOrder& value) const;
  ChannelOrder getValue() const;

 protected:
  ChannelOrder default_;
  ChannelOrder value_;
};

}  // namespace Orvi
