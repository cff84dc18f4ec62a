#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/JPEG2000/Jp2Source.h"
#include "formats/JPEG2000/Jp2View.h"
#include "formats/NITF/NITFLocal.h"

class NITFImageHeader;

/// The data of a segment as a file of their own, which can only be read.
class NITFJ2KStream : public Jp2Source {
 public:
  enum Origin { FromStart = 0, FromCurrent = 1, FromEnd = 2 };

  explicit NITFJ2KStream(std::int64_t offset = 0, std::int64_t length = 0) {
    Set(offset, length);
  }

  void Set(std::int64_t offset, std::int64_t length);
  /// The segment then ends with the file at the latest.
  bool Open(Orvi::FileSpecifier const& file);
  /// A position before the start is the start; one behind the end is refused.
  bool Seek(std::int64_t offset, Origin origin);
  bool Write(void*, unsigned int) { return false; }
  void ResetJ2K() { position_ = 0; }

  std::int64_t length() const override { return length_; }

 private:
  bool read(std::int64_t position, std::span<std::uint8_t> bytes) override;

  std::unique_ptr<FormatStreamIo> file_;
  std::int64_t base_ = 0;
  std::int64_t length_ = 0;
  std::int64_t position_ = 0;
};

/// The pixels of a JPEG 2000 segment. A frame's iterators and tile reads share one, from
/// any thread, and with it what was decoded last.
class NITFJ2K {
 public:
  explicit NITFJ2K(Jp2Embedding const& embedding = {}) : embedding_(embedding) {}

  /// False when those bytes of the file are neither a code stream nor a JP2 file.
  /// The last arguments of these two change nothing.
  bool Open(Orvi::FileSpecifier const& file, std::int64_t offset, std::int64_t length,
            bool = false);
  void Close(char = true) { view_.reset(); }
  /// Whether it is open, and has all pixels and bands that the subheader claims.
  bool covers(NITFImageHeader const& image) const;

  /// Writes `count` rows of an area from the image's row `row` on, `rowBytes` apart: a
  /// byte a pixel, or red, green, blue and 255 for NITFLocal::compositeBand. False when
  /// they can't be decoded.
  bool read(NITFImageHeader const& image, int band, Jp2View::Area const& area, int row,
            int count, std::uint8_t* pixels, std::size_t rowBytes);
  /// The host reads no further, for now. Doesn't wait for another thread that decodes.
  void rest() const {
    if (view_) view_->rest();
  }

 private:
  bool setView(NITFImageHeader const& image, int band, Jp2View::Area const& area);

  Jp2Embedding const embedding_;
  std::mutex lock_;
  std::unique_ptr<Jp2View> view_;  // under lock_, once it is open
  int band_ = NITFLocal::noBand;   // of the view that is set; under lock_
  Jp2View::Area area_;             // under lock_
};
