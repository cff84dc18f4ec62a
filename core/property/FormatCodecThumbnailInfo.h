/*
 * Declares a base for thumbnail properties; clone() stays pure here, so a derived class must
 * supply it before objects can be made.
 */
#pragma once

#include "core/base/Size.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecThumbnailInfo : public FormatCodecPropertyInterface {
 public:
  FormatCodecThumbnailInfo();

  bool isRequired() const override;
  void getThumbnailSizes(Size const& first, Size const& second, Size const& third) const;
  bool dataModelMustMatch() const;
};

}  // namespace Orvi
