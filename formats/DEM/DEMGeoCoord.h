#pragma once

#include "formats/common/geo/Sexagesimal.h"

/// A latitude or longitude. Between -1 and 0 degrees it can't keep its sign.
struct DEMGeoCoord : CodecSupport::Sexagesimal {
  using Sexagesimal::Sexagesimal;

  double toSeconds() const {
    return sign() * (sign() * degrees * 3600 + minutes * 60.0 + seconds);
  }
  double toDegrees() const {
    return sign() * (sign() * degrees + minutes / 60.0 + seconds / 3600);
  }

 private:
  double sign() const { return degrees < 0 ? -1 : 1; }
};
