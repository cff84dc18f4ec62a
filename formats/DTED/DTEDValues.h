#pragma once

#include <string>

#include "formats/common/geo/Sexagesimal.h"

/// A latitude or longitude as a DTED header has it: its sign is a letter.
struct DTEDGeoCoord : CodecSupport::Sexagesimal {
  enum Hemisphere : int { None = 0, West = 1, East = 2, North = 3, South = 4 };

  using Sexagesimal::Sexagesimal;

  double toSeconds() const {
    return sign() * (seconds + minutes * 60.0 + degrees * 3600.0);
  }
  double toDegrees() const {
    return sign() * (degrees + minutes / 60.0 + seconds / 3600);
  }

  Hemisphere hemisphere = None;

 private:
  double sign() const { return hemisphere == West || hemisphere == South ? -1 : 1; }
};

/// Files have two digits of the year, and no day.
struct DTEDDate {
  std::string toString() const {
    return std::to_string(year) + ' ' + std::to_string(month) + ' ' + std::to_string(day);
  }

  int year = -1;
  int month = -1;
  int day = -1;
};
