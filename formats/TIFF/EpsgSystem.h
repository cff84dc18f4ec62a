#pragma once

#include <string>

/// What the EPSG code of a coordinate system stands for, by PROJ's database. Where that
/// is missing, little but the usual codes is known.
struct EpsgSystem {
  enum Kind { Unknown, Projected, Geographic };
  /// EPSG codes of units.
  static constexpr int metre = 9001;
  static constexpr int degree = 9102;

  /// Looked up once in the life of the process, because it takes milliseconds. Unknown
  /// for what is no code.
  static EpsgSystem const& find(int code);

  Kind kind = Unknown;
  std::string name;  // UTF-8; empty: unknown
  int unit = 0;      // the EPSG code of the unit of its coordinates; 0: unknown
  int base = 0;      // the geographic system of a projected one; 0: unknown
};
