#pragma once

#include "core/codec/FindFileInterface.h"
#include "core/codec/FormatCodecExternalCorrelationBase.h"
#include "core/codec/ImageFormatCodec.h"

/// Geo-referencing by a world file: six numbers in text.
class FormatCodecWorldCorrelation : public Orvi::FormatCodecExternalCorrelationBase {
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
  void setInsertionPoint(Orvi::Point3d const& point) override;
  void setScale(Orvi::Vector2d const& scale) override;
  void setRotation(double const& rotation) override;
  void setResolution(Orvi::Vector2d const& resolution) override;
  void setResolutionUnits(Units units) override;
  void readCorrelation() override;
  void writeCorrelation() override;

  void makeFilename(Orvi::StringBuffer const& output);
  /// Whether it names the side file of an image to be written.
  bool isForWriting() const { return codec_ == nullptr; }

 private:
  Orvi::ImageFormatCodec const* codec_ = nullptr;
  Orvi::FindFileInterface* finder_ = nullptr;
};
