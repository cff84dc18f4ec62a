#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/base/ImagePixel.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/FormatCodecExternalCorrelationBase.h"
#include "core/codec/ImageFormatCodec.h"
#include "formats/common/FormatStreamIo.h"

/// Geo-referencing and a background colour in a binary ".res" file.
class FormatCodecResourceCorrelation : public Orvi::FormatCodecExternalCorrelationBase {
 public:
  /// Looks for the resource file of an image; valid when there is one.
  FormatCodecResourceCorrelation(Orvi::ImageFormatCodec const& codec,
                                 Orvi::FileSpecifier const& image,
                                 Orvi::FindFileInterface* finder);
  /// Names the resource file of an image to be written; valid once a value is set.
  explicit FormatCodecResourceCorrelation(Orvi::FileSpecifier const& output);
  FormatCodecResourceCorrelation(FormatCodecResourceCorrelation const& other);
  ~FormatCodecResourceCorrelation() override;

  Orvi::FormatCodecPropertyInterface* clone() const override;
  void setInsertionPoint(Orvi::Point3d const& point) override;
  void setScale(Orvi::Vector2d const& scale) override;
  void setRotation(double const& rotation) override;
  void setResolution(Orvi::Vector2d const& resolution) override;
  void setResolutionUnits(Units units) override;
  void readCorrelation() override;
  void writeCorrelation() override;

  /// The background colour; answers whether the correlation is valid.
  virtual bool getColor(Orvi::ImagePixel& color) const;
  /// Refuses a colour whose pixel type doesn't suit the image's bits per pixel.
  virtual bool setColor(Orvi::ImagePixel color);

  void makeFilename(Orvi::StringBuffer const& output);
  /// Whether it names the side file of an image to be written.
  bool isForWriting() const { return codec_ == nullptr; }
  /// Takes over a colour whatever the bits per pixel, which may not be known yet.
  void copyColor(FormatCodecResourceCorrelation const& other) { color_ = other.color_; }

 private:
  bool readVersion1(FormatStreamIo const& file, std::span<std::uint8_t const> header);
  bool readVersion2(FormatStreamIo const& file, std::int64_t block);
  void setCorrelationFromIP(std::uint8_t const* rasterHeader);
  std::vector<std::uint8_t> WriteVer1ResourceFile();
  std::vector<std::uint8_t> WriteVer2ResourceFile() const;

  Orvi::ImageFormatCodec const* codec_ = nullptr;
  Orvi::FindFileInterface* finder_ = nullptr;
  Orvi::ImagePixel color_;
};
