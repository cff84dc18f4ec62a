#pragma once

#include "formats/TIFF/TiffFormatCodec.h"

struct tiff;  // libtiff's TIFF

/// A property that writes itself into a TIFF directory: the second base of such
/// properties.
class TiffProperty {
 public:
  explicit TiffProperty(TiffFormatCodec::TiffId id) : id_(id) {}
  virtual ~TiffProperty() = default;

  virtual TiffFormatCodec::TiffId getTiffId() const { return id_; }
  /// Sets its tags on the directory that is being written. Answers whether libtiff took
  /// all of them.
  virtual bool write(tiff* file) const = 0;

 private:
  TiffFormatCodec::TiffId id_;
};
