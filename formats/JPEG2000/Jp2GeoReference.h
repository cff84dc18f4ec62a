#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/Point3d.h"
#include "core/base/Size.h"
#include "core/base/Vector2d.h"
#include "core/property/FormatCodecCorrelation.h"

/// Where the boxes of a JP2 file put its image on the map.
///
/// `projection` is "EPSG:n" or "GEODETIC", `datum` "WGS84" or "EPSG:n" of a geographic
/// system. Any other text is what the file calls a system without a code.
struct Jp2GeoReference {
  using Units = Orvi::FormatCodecCorrelation::Units;
  /// The datum or projection of a file that names none.
  static constexpr char const* unnamed = "RAW";

  static bool isNamed(std::string_view text);
  /// Of an image of that size. None when the box can't be understood.
  static std::optional<Jp2GeoReference> fromGeoTiff(std::vector<std::uint8_t> box,
                                                    Orvi::Size size);
  static std::optional<Jp2GeoReference> fromGml(std::span<std::uint8_t const> box,
                                                Orvi::Size size);
  /// A GeoTIFF file of one pixel; empty when libtiff refuses it.
  std::vector<std::uint8_t> toGeoTiff(Orvi::Size size) const;

  bool operator==(Jp2GeoReference const&) const = default;

  Orvi::Point3d lowerLeft = {};
  Orvi::Vector2d cell{1, 1};
  double rotation = 0;  // radians, counter-clockwise
  double skew = 0;      // how much further than the rows the columns are turned
  Units units = Orvi::FormatCodecCorrelation::NoUnits;
  std::string datum = unnamed;
  std::string projection = unnamed;
  /// The EPSG code of the system, if the place is told in its units; 0: none. Written
  /// where the texts name nothing.
  int code = 0;
};
