#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/base/ImagePixel.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "formats/common/geo/PendingSideFiles.h"
#include "formats/common/geo/SideFile.h"
#include "formats/common/geo/WritableCorrelation.h"

/// Geo-referencing and a background colour in a binary ".res" file.
class FormatCodecResourceCorrelation : public WritableCorrelation {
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
  void readCorrelation() override;
  void writeCorrelation() override;

  /// The background colour; answers whether the correlation is valid.
  virtual bool getColor(Orvi::ImagePixel& color) const;
  /// Refuses a colour whose pixel type doesn't suit the image's bits per pixel.
  virtual bool setColor(Orvi::ImagePixel color);

  /// Writes the file, but doesn't give it its name yet.
  void writeTo(CodecSupport::PendingSideFiles& files);
  void makeFilename(Orvi::StringBuffer const& output);
  /// Takes over a colour whatever the bits per pixel, which may not be known yet.
  void copyColor(FormatCodecResourceCorrelation const& other) { color_ = other.color_; }

 private:
  bool readVersion1(std::span<std::uint8_t const> file);
  bool readVersion2(std::span<std::uint8_t const> file);
  void setCorrelationFromIP(std::uint8_t const* rasterHeader);
  std::vector<std::uint8_t> WriteVer1ResourceFile();
  std::vector<std::uint8_t> WriteVer2ResourceFile() const;

  Orvi::ImagePixel color_;
};
