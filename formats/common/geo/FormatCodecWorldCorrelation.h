#pragma once

#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "formats/common/geo/PendingSideFiles.h"
#include "formats/common/geo/SideFile.h"
#include "formats/common/geo/WritableCorrelation.h"

/// Geo-referencing by a world file: six numbers in text.
class FormatCodecWorldCorrelation : public WritableCorrelation {
 public:
  /// Looks for the world file of an image; valid when there is one.
  FormatCodecWorldCorrelation(Orvi::ImageFormatCodec const& codec,
                              Orvi::FileSpecifier const& image,
                              Orvi::FindFileInterface* finder);
  /// Names the world file of an image to be written; valid once a value is set.
  explicit FormatCodecWorldCorrelation(Orvi::FileSpecifier const& output);
  FormatCodecWorldCorrelation(FormatCodecWorldCorrelation const& other);
  ~FormatCodecWorldCorrelation() override;

  Orvi::FormatCodecPropertyInterface* clone() const override;
  void readCorrelation() override;
  void writeCorrelation() override;

  /// Writes the file, but doesn't give it its name yet.
  void writeTo(CodecSupport::PendingSideFiles& files);
  void makeFilename(Orvi::StringBuffer const& output);

  /// Whether it was found as "map.wld": that can be the one of another image "map".
  bool isAnyImages() const { return isAnyImages_; }

 private:
  bool isAnyImages_ = false;
};
