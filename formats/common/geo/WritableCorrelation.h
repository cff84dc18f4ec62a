#pragma once

#include <string>

#include "core/property/FormatCodecExternalCorrelationBase.h"
#include "formats/common/geo/SideFileOwner.h"

/// A side file that readers find and writers name after their output. It is valid when
/// there is one or any of its values is set.
class WritableCorrelation : public Orvi::FormatCodecExternalCorrelationBase,
                            public CodecSupport::SideFileOwner {
 public:
  void setInsertionPoint(Orvi::Point3d const& point) override;
  void setScale(Orvi::Vector2d const& scale) override;
  void setRotation(double const& rotation) override;
  void setResolution(Orvi::Vector2d const& resolution) override;
  void setResolutionUnits(Units units) override;

 protected:
  /// The number of its name's text; that of its description follows.
  WritableCorrelation(unsigned int nameText, Orvi::FileSpecifier const& image,
                      bool isOutput);
  /// Stands beside `output`, a path that isn't empty. One that is there in another
  /// spelling of its extension is the same file to other programs, and written over.
  void nameAfter(std::wstring const& output, std::wstring extension,
                 bool takesOtherSpelling = true);
};
