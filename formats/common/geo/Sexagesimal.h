#pragma once

#include <string>

namespace CodecSupport {

/// An angle in degrees, minutes and seconds. Only the degrees have a sign.
struct Sexagesimal {
  Sexagesimal() = default;
  Sexagesimal(double value, bool inSeconds);

  void setFromDegrees(double value);
  void setFromSeconds(double value);
  /// As in 38 15' 30.5000"
  std::string toString() const;

  int degrees = 0;
  int minutes = 0;
  double seconds = 0;
};

}  // namespace CodecSupport
