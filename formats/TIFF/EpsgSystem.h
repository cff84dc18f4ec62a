#pragma once

#include <string>

/// What PROJ's database knows about the EPSG code of a coordinate system.
struct EpsgSystem {
  enum Kind { Unknown, Projected, Geographic };
  /// EPSG codes of units.
  static constexpr int metre = 9001;
  static constexpr int degree = 9102;

  /// Looked up once in the life of the process, because it takes milliseconds.
  static EpsgSystem const& find(int code);

  Kind kind = Unknown;
  std::string name;  // UTF-8; empty when the database doesn't know the code
  int unit = 0;      // the EPSG code of the unit of its coordinates; 0: unknown
};
