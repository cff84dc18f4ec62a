#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/common/ReadFileBase.h"
#include "formats/Targa/TargaHeader.h"

/// Writes one uncompressed Targa file. Each step answers whether its bytes were taken.
class TargaEncoder {
 public:
  static bool canEncode(Orvi::DataModelAttributes::DataModelType type, int bitsUsed,
                        Orvi::Size size);

  /// Only RGB pixels are written with alpha, and only paletted ones with the palette.
  TargaEncoder(CodecSupport::FrameFormat const& format, bool withAlpha);

  /// Only then may it write.
  bool isValid() const;
  /// Of a pixel in the rows that are handed over.
  int deliveredBits() const { return header_.depth > 8 ? 32 : 8; }
  std::int64_t fileBytes() const;

  bool beginWritingRows(Orvi::SeekableDataStreamInterface& stream);
  /// From the top down.
  bool putRow(std::span<std::uint8_t const> row);
  bool endWritingRows();

 private:
  std::int64_t rowBytes() const { return header_.width * header_.pixelBytes(); }
  std::int64_t dataEnd() const;
  std::vector<std::uint8_t> trailer() const;
  bool writeAt(std::int64_t position, std::span<std::uint8_t const> bytes);

  TargaHeader header_;
  std::vector<std::uint8_t> colorMap_;
  Orvi::SeekableDataStreamInterface* stream_ = nullptr;
  // The top row goes to the end of the file. Blocks of rows are filled from their end, so
  // that each is written at once.
  std::vector<std::uint8_t> block_;
  std::size_t waitingBytes_ = 0;
  int rowsWritten_ = 0;
};
