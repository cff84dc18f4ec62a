#pragma once

#include <string>

#include "core/property/FormatCodecExternalCorrelationBase.h"
#include "formats/common/geo/PlacedImage.h"

/// A side file that readers find and writers name after their output. It is valid when
/// there is one or any of its values is set.
class WritableCorrelation : public Orvi::FormatCodecExternalCorrelationBase,
                            public CodecSupport::PlacedImage {
 public:
  void setInsertionPoint(Orvi::Point3d const& point) override;
  void setScale(Orvi::Vector2d const& scale) override;
  void setRotation(double const& rotation) override;
  void setResolution(Orvi::Vector2d const& resolution) override;
  void setResolutionUnits(Units units) override;

  /// Whether it names the side file of an image to be written.
  bool isForWriting() const { return isForWriting_; }

 protected:
  /// The number of its name's text; that of its description follows.
  WritableCorrelation(unsigned int nameText, Orvi::FileSpecifier const& image,
                      bool isForWriting);
  /// Stands beside `output`, a path that isn't empty.
  void nameAfter(std::wstring const& output, std::wstring const& extension);

 private:
  bool isForWriting_;
};
