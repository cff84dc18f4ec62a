#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "formats/common/io/ByteReader.h"
#include "formats/common/ReadFileBase.h"
#include "formats/Targa/FileStream.h"
#include "formats/Targa/TargaHeader.h"

/// Makes a frame's format and rows of a Targa file. Each copy reads on its own.
class TargaDecoder {
 public:
  /// An Orvi::ImageFormatCodec::Decodability.
  static int isTarga(Orvi::SeekableDataStreamInterface& stream);
  /// Null unless the pixels of the open stream can be read.
  static std::optional<TargaDecoder> open(Orvi::SeekableDataStreamInterface& stream);

  CodecSupport::FrameFormat format() const;
  int numRows() const { return header_.height; }
  int numColumns() const { return header_.width; }
  int rowBytes() const { return header_.width * (header_.depth == 8 ? 1 : 4); }

  void beginReadingRows();
  /// The next row in the order of the file. Throws when one of its pixels is missing.
  void getRow(std::span<std::uint8_t> row);

 private:
  TargaDecoder(Orvi::SeekableDataStreamInterface& stream, TargaHeader const& header);

  std::vector<std::uint8_t> readPalette() const;
  bool findAlpha() const;
  /// Many programs leave the alphas of opaque pictures 0.
  bool canBeSeen() const;
  void readStoredRow(std::span<std::uint8_t> stored);

  Orvi::SeekableDataStreamInterface& stream_;
  TargaHeader const header_;
  bool hasAlpha_ = false;
  // One of these two, once rows are read.
  std::optional<CodecSupport::ByteReader> plain_;
  std::optional<FileStream> packets_;
  std::vector<std::uint8_t> stored_;
};
