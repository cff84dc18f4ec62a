#pragma once

#include <cstdint>
#include <vector>

#include "formats/common/fax/CCITTDecoder.h"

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

  /// Whether the data ended before the last row that was asked for was whole. Data that
  /// an end-of-block code closes early is not cut off.
  bool isCutOff() const { return isCutOff_; }

 private:
  /// The code stream, the first bit lowest. After its end it goes on with zero bits.
  struct BitReader {
    Orvi::DataStreamInterface* stream = nullptr;  // null when it has ended
    std::uint8_t* chunk = nullptr;                // what was read of it last
    std::uint8_t const* next = nullptr;
    std::uint8_t const* end = nullptr;
    std::uint64_t bits = 0;
    int held =
        0;  // of `bits`, those that came from the data; below 0 when codes passed its end
    bool reversed = false;
    bool oddChunks = false;  // an odd number of bytes came before `chunk`

    void fill();
    void fillSlowly();
    bool readChunk();
    void drop(int count);
    void alignTo(int bits);
    bool continuesEndOfBlock();
  };

  enum class RowEnd {
    Complete,
    EndOfLine,
    EndOfData,  ///< in the middle of a row
    NoRow,      ///< the data ended before it
    BadCode,
  };

  /// A row being decoded: columns at which the colour changes, first to black.
  struct Row {
    std::vector<std::int32_t> changes;
    int count = 0;
  };

  bool findRow(BitReader& reader, bool& twoDimensional);
  RowEnd decodeOneDimensional(BitReader& reader);
  RowEnd decodeTwoDimensional(BitReader& reader);
  RowEnd takeRun(BitReader& reader, bool black, int start, int& end);
  RowEnd badCode(char const* table, int column);
  void closeRow(int start, int pending);
  void fillRow(std::uint8_t* row) const;
  bool makeRoom();

  CCITT::EncodeMethod method_ = CCITT::ModifiedHuffman;
  CCITT::FillOrder fillOrder_ = CCITT::LeastSignificantFirst;
  unsigned int options_ = 0;
  int width_ = 0;
  BitReader reader_;
  std::vector<std::uint8_t> chunk_;
  bool atEndOfLine_ = false;  // the last row ended on an end-of-line code
  bool isCutOff_ = false;
  Row row_;
  Row reference_;
  char const* badTable_ = "";
  int badColumn_ = 0;
};
