#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/common/io/ByteReader.h"
#include "formats/GIF/GifHeader.h"

/// Makes rows of the LZW codes of an image, in the order in which they are stored.
class GifDecoder {
 public:
  /// Of the pixels for which the closed data had no code.
  static constexpr std::uint8_t missingIndex = 255;

  GifDecoder(Orvi::SeekableDataStreamInterface& stream, GifHeader const& header);

  /// Answers false when the data was closed before the row was full. Throws when the file
  /// just ends.
  bool readRow(std::span<std::uint8_t> row);

 private:
  static constexpr int numCodes = 1 << GifHeader::largestCodeSize;
  static constexpr int noCode = -1;
  static constexpr int pieceBytes = 8;

  /// What a code stands for, in pieces of eight pixels that are copied at once.
  struct String {
    std::uint64_t tail;    // the last piece, its first pixel in the lowest byte
    std::uint16_t prefix;  // the code of all pieces before that
    std::uint16_t length;
    std::uint8_t first;
  };

  bool GetDataBlock();
  int getCode();
  void doClearCode();
  void addString(std::uint8_t pixel);
  void putString(int code);
  void decodeUpTo(std::size_t count);

  CodecSupport::ByteReader bytes_;
  std::int64_t const fileBytes_;
  std::array<std::uint8_t, 255> block_;
  int blockNext_ = 0;
  int blockEnd_ = 0;
  std::uint64_t bits_ = 0;  // the next one is the lowest
  int bitCount_ = 0;
  bool isClosed_ = false;  // by the end code or an empty sub-block

  int const minimumCodeSize_;
  int const clearCode_;
  int codeSize_;
  int nextCode_;
  int previousCode_;
  std::array<String, numCodes> strings_;

  // Strings don't end with the rows: those from `taken_` to `decoded_` wait here.
  std::vector<std::uint8_t> pixels_;
  std::size_t taken_ = 0;
  std::size_t decoded_ = 0;
};
