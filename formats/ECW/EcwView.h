#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "core/base/FileSpecifier.h"
#include "core/base/Point2d.h"
#include "core/base/Size.h"
#include "core/base/Vector2d.h"

/// What an ECW file says about itself.
struct EcwFileInfo {
  enum Units : std::int32_t { Metres = 1, Degrees = 2, Feet = 3 };

  bool hasKnownBands() const { return bands == 1 || bands == 3 || bands == 4; }

  Orvi::Size size;
  int bands = 0;
  std::int32_t units = 0;
  Orvi::Vector2d cell;  // y is often negative
  Orvi::Point2d upperLeft;
  std::string datum;  // empty: none
  std::string projection;
};

/// A file opened by the ECW decoding library, which users install themselves. That is
/// loaded with the first file that begins like ECW, and stays: shutting it down takes
/// seconds and closes the views of the whole process. A view serves one thread at a time.
class EcwView {
 public:
  enum class Outcome { Set, Refused, CutOff };

  /// Null without the library, and for what that can't open.
  static std::unique_ptr<EcwView> open(Orvi::FileSpecifier const& file);
  EcwView(EcwView const&) = delete;
  EcwView& operator=(EcwView const&) = delete;
  ~EcwView();

  EcwFileInfo const& info() const { return info_; }
  /// Asks for the first `bands` bands of an area, right and bottom included, at a size
  /// that is no larger. Unless it is set, no line must be read.
  Outcome set(int bands, int left, int top, int right, int bottom, Orvi::Size output);
  /// The next line, with three bytes a pixel.
  bool readRgb(std::uint8_t* pixels);
  /// The next line of each band.
  bool readBands(std::span<std::uint8_t*> lines);

 private:
  struct Library;

  EcwView() = default;
  bool beginsLikeEcw() const;
  bool readInfo();

  int descriptor_ = -1;
  Library const* library_ = nullptr;
  void* handle_ = nullptr;
  EcwFileInfo info_;
};
