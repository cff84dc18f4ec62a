#pragma once

#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/property/FormatCodecExternalCorrelationBase.h"
#include "formats/common/geo/SideFile.h"
#include "formats/common/geo/SideFileOwner.h"

/// Geo-referencing by the control points of a ".tab" file. Read only.
class FormatCodecTabCorrelation : public Orvi::FormatCodecExternalCorrelationBase,
                                  public CodecSupport::SideFileOwner {
 public:
  /// Looks for the control-point file of an image; valid when there is one.
  FormatCodecTabCorrelation(Orvi::ImageFormatCodec const& codec,
                            Orvi::FileSpecifier const& image,
                            Orvi::FindFileInterface* finder);
  FormatCodecTabCorrelation(FormatCodecTabCorrelation const& other);
  ~FormatCodecTabCorrelation() override;

  Orvi::FormatCodecPropertyInterface* clone() const override;
  void readCorrelation() override;
};
