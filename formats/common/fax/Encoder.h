/*
 * Declares the encoder's state, which lasts from one row to the next: the settings, the bits not
 * stored yet, the row above and the place in the caller's buffer.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "formats/common/fax/CCITTEncoder.h"

/// The one implementation of CCITTEncoder.
class Encoder : public CCITTEncoder {
 public:
  Encoder();
  ~Encoder() override;

  void setupEncoder(CCITT::EncodeMethod method, CCITT::FillOrder fillOrder,
                    CCITT::EncodeFlags flags, int width) override;
  bool encodeBlock(unsigned char* rows, int size, unsigned char* output, int capacity,
                   int& produced) override;
  void encodeByRow(unsigned char* output, int capacity) override;
  void resetOutputPointer() override;
  bool encodeRow(unsigned char* rows, int size, int& produced) override;
  void endEncodingRows(int& produced) override;

 private:
  bool encodeRows(std::uint8_t const* rows, int size);
  void finishCoding();
  void encodeOneDimensional(std::uint8_t const* row);
  void encodeTwoDimensional(std::uint8_t const* row);
  void putRun(int length, bool black);
  void putEndOfLine();
  void putBits(std::uint32_t code, int length);
  void storeByte(std::uint8_t byte);
  void storeWholeBytes();
  void storePartialByte();
  int delivered(int before);

  CCITT::EncodeMethod method_ = CCITT::ModifiedHuffman;
  CCITT::FillOrder fillOrder_ = CCITT::MostSignificantFirst;
  // 0 when setupEncoder was given a width it can't take.
  int width_ = 0;
  bool fillBeforeEol_ = false;
  bool byteAligned_ = false;
  bool wordAligned_ = false;
  bool withoutEol_ = false;
  // Once set, it stays until encodeByRow, and no call reports any bytes.
  bool overflow_ = false;
  std::uint64_t bits_ = 0;  // the lowest `numBits_` wait to be stored
  int numBits_ = 0;
  bool nextIsTwoDimensional_ = false;  // of Group3TwoDimensional
  // The row above, for two-dimensional coding. It starts all white, and its size is also the byte
  // length of a row.
  std::vector<std::uint8_t> reference_;
  // The caller's buffer, which has to outlive the coding.
  std::uint8_t* output_ = nullptr;
  int capacity_ = 0;
  // Bytes in `output_` since encodeByRow or resetOutputPointer.
  int count_ = 0;
  std::uint64_t totalBytes_ = 0;  // since the coding started
};
