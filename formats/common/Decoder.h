#pragma once

#include <cstdint>
#include <vector>

#include "formats/common/CCITTDecoder.h"

/// The one implementation of CCITTDecoder.
class Decoder : public CCITTDecoder {
 public:
  Decoder();
  ~Decoder() override;

  void setupDecoder(CCITT::EncodeMethod method, CCITT::FillOrder fillOrder,
                    unsigned int options, int width) override;
  void decodeBlock(unsigned char* input, int inputSize, unsigned char* output,
                   int outputSize) override;
  bool decodeByRow(Orvi::DataStreamInterface* stream) override;
  bool decodeRow(unsigned char* output, int size) override;

 private:
  /// The code stream, the first bit lowest. After its end it goes on with zero bits.
  struct BitReader {
    Orvi::DataStreamInterface* stream = nullptr;
    bool reversed = false;
    std::vector<std::uint8_t> chunk;
    std::uint8_t const* next = nullptr;
    std::uint8_t const* end = nullptr;
    std::uint64_t bits = 0;
    int held = 0;  // bits that came from the data; below 0 when codes passed its end
    std::uint64_t bytesBefore = 0;  // of the stream, ahead of `chunk`

    void fill();
    void fillAtEndOfChunk();
    void drop(int count);
    bool ended();
    void alignTo(int bits);
  };

  enum class RowEnd { Complete, EndOfLine, EndOfData };

  bool findRow(bool& twoDimensional);
  RowEnd decodeOneDimensional();
  RowEnd decodeTwoDimensional();
  int takeRun(bool black, int position, RowEnd& end);
  void finishRow(int position, bool black);
  void fillRow(std::uint8_t* row) const;

  CCITT::EncodeMethod method_ = CCITT::ModifiedHuffman;
  CCITT::FillOrder fillOrder_ = CCITT::LeastSignificantFirst;
  unsigned int options_ = 0;
  int width_ = 0;
  BitReader reader_;
  bool atEndOfLine_ = false;  // the last row ended on an end-of-line code
  // Columns at which the colour changes, the first to black; closed by several times the
  // width.
  std::vector<std::int32_t> changes_;
  std::vector<std::int32_t> reference_;
  int numChanges_ = 0;
};
