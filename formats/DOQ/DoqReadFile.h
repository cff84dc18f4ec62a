#pragma once

#include <cstdint>

#include "formats/common/read/RawRaster.h"
#include "formats/DOQ/DoqHeader.h"

/// Its frames and their rows read through its stream.
class DoqReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when `file` is a path that can't be opened.
  DoqReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  FormatStreamIo stream_;
};

/// Has rows when it is 8-bit grey, or colour interleaved by pixel; properties in any
/// case.
class DoqReadFileFrame : public CodecSupport::RawFrameBase {
 public:
  /// The stream stays the caller's.
  DoqReadFileFrame(FormatStreamIo* stream, int index);

  /// Whether its size is one that the file can have had. Only then may the rest be
  /// called.
  bool hasPossibleSize() const;

  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  void choosePixelFormat(DoqHeader& header);

  FormatStreamIo* const stream_;
  int const index_;
  std::int64_t dataOffset_ = 0;
  DoqHeader::BandOrder bandOrder_ = DoqHeader::NoBandOrder;
};
