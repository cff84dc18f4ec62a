#pragma once

#include "formats/common/io/FormatStreamIo.h"

struct FlicHeader {
  static constexpr int bytes = 128;

  int numFrames = 0;
  int width = 0;
  int height = 0;
};

bool hasFlicMagic(FormatStreamIo const& stream);
/// All 0 when the file is too short.
FlicHeader readFlicHeader(FormatStreamIo const& stream);
