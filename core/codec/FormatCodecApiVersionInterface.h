#pragma once

namespace Orvi {

/// The version of the codec interfaces that a codec was built for.
class FormatCodecApiVersionInterface {
 public:
  FormatCodecApiVersionInterface() = default;
  virtual ~FormatCodecApiVersionInterface() = default;

  virtual int majorVersion() const { return 7; }
  virtual int minorVersion() const { return 0; }
};

}  // namespace Orvi
