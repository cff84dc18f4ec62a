#pragma once

#include <string>

#include "core/base/FileSpecifier.h"

namespace CodecSupport {

/// The image that side files belong to. Correlations that a reader makes of them derive
/// from it, so that the world file of another image doesn't take their place.
class PlacedImage {
 public:
  /// None, or none that looks for a world file.
  PlacedImage() = default;
  explicit PlacedImage(Orvi::FileSpecifier const& image);
  /// One whose world file is named after another extension than its own.
  PlacedImage(Orvi::FileSpecifier const& image, std::wstring extension);
  virtual ~PlacedImage() = default;

  /// Whether this is another image than `output`, and still there.
  bool isBeside(PlacedImage const& output) const;
  /// Whether it finds its place in that world file, or would if there were one.
  bool looksFor(std::string const& worldFile) const;

 private:
  Orvi::FileSpecifier image_;
  std::wstring extension_;
};

}  // namespace CodecSupport
