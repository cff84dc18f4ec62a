#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/BMP/BmpHeader.h"
#include "formats/common/RowIteratorBase.h"

/// Rows that are stored plainly, from the end of the file to its start. Several iterators
/// of a frame may take turns.
class BmpRowIteratorUC : public CodecSupport::RegionRowIteratorBase<> {
 public:
  /// `rowBytes` are those of a whole delivered row.
  BmpRowIteratorUC(Orvi::SeekableDataStreamInterface& stream, BmpHeader const& header,
                   int rowBytes);

  bool beginReadingRows() override;
  void doneReadingRows() override;

 protected:
  /// The stored bytes that hold the region's columns in the current row, the first pixel
  /// at its place in the first byte. When the file lacks some, clears `row` and throws
  /// "Corrupt image file".
  std::span<std::uint8_t const> storedRow(Orvi::DataBuffer& row);

 private:
  void readBlock();

  Orvi::SeekableDataStreamInterface& stream_;
  int bitCount_;
  std::int64_t stride_;
  std::int64_t lastRowOffset_;
  std::int64_t fileSize_;

  std::vector<std::uint8_t> block_;  // rows blockStart_ to blockEnd_ - 1, the last first
  std::int64_t bytesInBlock_ = 0;    // less than its size when the file ends in it
  int blockStart_ = 0;
  int blockEnd_ = 0;
  std::size_t bytesPerRead_ = 0;
};

class BmpRowIterator_1_1 : public BmpRowIteratorUC {
 public:
  using BmpRowIteratorUC::BmpRowIteratorUC;
  void getRow(Orvi::DataBuffer* row) override;
};

class BmpRowIterator_4_8 : public BmpRowIteratorUC {
 public:
  /// Grey levels are spread over 0 to 255; palette indexes stay as they are.
  BmpRowIterator_4_8(Orvi::SeekableDataStreamInterface& stream, BmpHeader const& header,
                     int rowBytes, bool isGrey);
  void getRow(Orvi::DataBuffer* row) override;

 private:
  int factor_;
};

class BmpRowIterator_8_8 : public BmpRowIteratorUC {
 public:
  using BmpRowIteratorUC::BmpRowIteratorUC;
  void getRow(Orvi::DataBuffer* row) override;
};

/// A colour of pixels whose masks say where it lies.
class BmpColorField {
 public:
  BmpColorField() = default;
  explicit BmpColorField(std::uint32_t mask);
  /// From 0 to 255.
  std::uint8_t of(std::uint32_t pixel) const {
    return levels_[pixel >> shift_ & largest_];
  }

 private:
  int shift_ = 0;
  std::uint32_t largest_ = 0;  // a field of more than 8 bits loses its lowest ones
  std::array<std::uint8_t, 256> levels_{};
};

class BmpRowIterator_16_16 : public BmpRowIteratorUC {
 public:
  /// Delivers 5-5-5 or 5-6-5 bits. The top bit of the former is their alpha, which files
  /// leave 0.
  BmpRowIterator_16_16(Orvi::SeekableDataStreamInterface& stream, BmpHeader const& header,
                       int rowBytes, bool is555);
  void getRow(Orvi::DataBuffer* row) override;

 private:
  std::uint16_t packed(std::uint16_t pixel) const;

  bool is555_;
  bool isPlain_;  // stored as delivered
  std::array<BmpColorField, 3> fields_;
};

class BmpRowIterator_24_32 : public BmpRowIteratorUC {
 public:
  using BmpRowIteratorUC::BmpRowIteratorUC;
  void getRow(Orvi::DataBuffer* row) override;
};

class BmpRowIterator_32_32 : public BmpRowIteratorUC {
 public:
  BmpRowIterator_32_32(Orvi::SeekableDataStreamInterface& stream, BmpHeader const& header,
                       int rowBytes);
  void getRow(Orvi::DataBuffer* row) override;

 private:
  bool isPlain_;  // blue, green, red and an unused byte
  std::array<BmpColorField, 3> fields_;
};
