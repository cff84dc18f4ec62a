#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// How a frame belongs to another frame of its file.
class FormatCodecAssociation : public FormatCodecPropertyInterface {
 public:
  enum AssociationType : std::int32_t {
    ReducedResolution = 0,
    Page = 1,
    TransparencyMask = 2,
    NoAssociation = 3,
  };

  FormatCodecAssociation(AssociationType type, int frameIndex);

  FormatCodecPropertyInterface* clone() const override;
  virtual AssociationType getType() const;
  virtual bool setType(AssociationType type);
  /// The index of the other frame.
  virtual int associatedTo() const;
  virtual bool setAssociatedFrameIndex(int index);

 protected:
  AssociationType type_;
  int frameIndex_;
};

}  // namespace Orvi
