#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "core/codec/SeekableDataStreamInterface.h"

/// The header of a PCX file. It starts as that of the files which are written.
struct PcxHeader {
  enum Encoding : int { Plain = 0, RunLength = 1 };
  static constexpr int bytes = 128;
  static constexpr int endPaletteVersion = 5;
  static constexpr int endPaletteBytes = 768;  // a marker stands before them
  static constexpr int longestLine = 65535;
  /// A byte with both of these bits counts, in its others, the copies of the next.
  static constexpr std::uint8_t runMark = 0xC0;
  static constexpr int longestRun = 0x3F;

  int version = endPaletteVersion;
  int encoding = RunLength;
  int bitsPerPlane = 0;
  int columns = 0;  // below 1 in a damaged file, as rows may be
  int rows = 0;
  std::uint16_t dotsPerInchX = 0;
  std::uint16_t dotsPerInchY = 0;
  std::array<std::uint8_t, 48> palette{};  // red, green, blue
  int planes = 1;
  int bytesPerLine = 0;  // of one plane, with padding
  bool saysGrey = false;
  std::int64_t endPaletteStart = 0;  // of a file that is read; 0 when it has none

  static bool isLength(int pixels) { return pixels >= 1 && pixels <= 65536; }

  int bitCount() const { return bitsPerPlane * planes; }
  /// The bytes of a line that hold pixels.
  int usedLineBytes() const { return (columns * bitsPerPlane + 7) / 8; }
  bool hasDensity() const { return dotsPerInchX != 0 && dotsPerInchY != 0; }
  /// Whether pixels of so many bits in so many planes can be read.
  bool hasKnownLayout() const;
};

/// Null when the stream doesn't begin as PCX files do.
std::optional<PcxHeader> readPcxHeader(Orvi::SeekableDataStreamInterface& stream);
bool writePcxHeader(Orvi::DataStreamInterface& stream, PcxHeader const& header);
