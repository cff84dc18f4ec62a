#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"

struct png_struct_def;
struct png_info_def;

/// How the pixels of a file are stored.
struct PngHeader {
  /// Of a file whose rows haven't been begun, or of one being written.
  PngHeader(png_struct_def* png, png_info_def* info);
  bool operator==(PngHeader const&) const = default;

  Orvi::DataModelAttributes::DataModelType dataModel() const;
  /// Of a pixel in the rows that are delivered.
  int deliveredBits() const;
  /// What a sample or index of the file is in those rows.
  std::uint8_t delivered(unsigned int stored) const;

  int width;
  int height;
  int bitDepth;
  int colorType;
  bool isInterlaced;
  /// Black is 0 in the file, and 1 in the rows.
  bool isComplemented;
};
