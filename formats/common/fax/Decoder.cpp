#include "formats/common/fax/Decoder.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>
#include <cstring>

#include "core/base/ORVIException.h"
#include "formats/common/fax/CCITTCodes.h"
#include "formats/common/fax/DecodeBlockStream.h"

namespace {

enum class Code : std::uint8_t {
  Invalid,
  Pass,
  Horizontal,
  Vertical,
  Extension,
  Terminating,
  MakeUp,
  EndOfLine,
};

/// What the next bits of the code stream mean: the index has the first bit lowest.
struct Meaning {
  Code code = Code::Invalid;
  std::uint8_t length = 0;
  std::int16_t value = 0;  // a run, or the distance to the reference row's change
};

constexpr int modeBits = 7, whiteBits = 12, blackBits = 13;
constexpr int zerosOfEndOfLine = 11;

template <std::size_t size>
constexpr void enter(std::array<Meaning, size>& table, CCITT::tableentry word, Code code,
                     int value) {
  std::size_t first = 0;
  for (int i = 0; i < word.length; ++i)
    first |= std::size_t{word.code >> i & 1u} << (word.length - 1 - i);
  for (std::size_t i = first; i < size; i += std::size_t{1} << word.length)
    table[i] = {code, static_cast<std::uint8_t>(word.length),
                static_cast<std::int16_t>(value)};
}

constexpr auto modeTable = [] {
  std::array<Meaning, 1 << modeBits> table{};
  enter(table, CCITT::passcode, Code::Pass, 0);
  enter(table, CCITT::horizcode, Code::Horizontal, 0);
  for (int distance = -3; distance <= 3; ++distance)
    enter(table, CCITT::vcodes[static_cast<std::size_t>(3 - distance)], Code::Vertical,
          distance);
  enter(table, CCITT::codeOf("0000001", 0), Code::Extension, 0);
  enter(table, CCITT::codeOf("0000000", 0), Code::EndOfLine, 0);
  return table;
}();

template <int bits>
constexpr auto runTable(CCITT::detail::Codes const& codes) {
  std::array<Meaning, 1 << bits> table{};
  for (int i = 0; i < static_cast<int>(codes.size()); ++i) {
    auto const& word = codes[static_cast<std::size_t>(i)];
    enter(table, word, i < CCITT::terminatingCodes ? Code::Terminating : Code::MakeUp,
          word.runlen);
  }
  enter(table, CCITT::codeOf("00000000000", 0), Code::EndOfLine, 0);
  return table;
}

constexpr auto whiteTable = runTable<whiteBits>(CCITT::TIFFFaxWhiteCodes);
constexpr auto blackTable = runTable<blackBits>(CCITT::TIFFFaxBlackCodes);

constexpr std::size_t chunkBytes = 32768;
/// What decoding reads and writes beyond the last change of a row.
constexpr int closingChanges = 4;
constexpr int spareChanges = closingChanges + 4;

[[noreturn]] void really_not_expected(char const* table, int column) {
  char message[96];
  std::snprintf(message, sizeof message, "Bad code word in %s at scanline (x %lu)", table,
                static_cast<unsigned long>(column));
  throw new Orvi::ORVIException(Orvi::AsciiStringBuffer(message));
}

}  // namespace

CCITTDecoder* CCITTDecoder::construct() { return new Decoder; }

Decoder::Decoder() = default;
Decoder::~Decoder() = default;

void Decoder::setupDecoder(CCITT::EncodeMethod method, CCITT::FillOrder fillOrder,
                           unsigned int options, int width) {
  method_ = method;
  fillOrder_ = fillOrder;
  options_ = options;
  width_ = width > 0 && width <= CCITT::widestRow ? width : 0;
  reader_ = {};
}

void Decoder::decodeBlock(unsigned char* input, int inputSize, unsigned char* output,
                          int outputSize) {
  DecodeBlockStream block(input, inputSize);
  struct Detach {
    Decoder& decoder;
    ~Detach() { decoder.reader_ = {}; }
  } const detach{*this};
  block.open(Orvi::DataStreamInterface::Read);
  decodeByRow(&block);
  decodeRow(output, outputSize);
}

bool Decoder::decodeByRow(Orvi::DataStreamInterface* stream) {
  chunk_.resize(chunkBytes);
  reader_ = {};
  reader_.stream = stream;
  reader_.chunk = chunk_.data();
  reader_.next = reader_.end = reader_.chunk;
  reader_.reversed = fillOrder_ != CCITT::LeastSignificantFirst;
  atEndOfLine_ = isCutOff_ = false;
  for (Row* row : {&row_, &reference_}) {
    // Most rows have few changes; makeRoom() grows for the others.
    row->changes.resize(std::max<std::size_t>(row->changes.size(), 1024));
    std::fill_n(row->changes.begin(), closingChanges, width_);
    row->count = 0;
  }
  return true;
}

bool Decoder::decodeRow(unsigned char* output, int size) {
  if (width_ < 1 || !reader_.chunk) return false;
  int const rowBytes = (width_ + 7) / 8;
  BitReader reader = reader_;
  RowEnd end = RowEnd::Complete;
  bool isClosed = false;
  for (int row = size / rowBytes; row > 0 && end != RowEnd::EndOfData;
       --row, output += rowBytes) {
    bool twoDimensional = method_ == CCITT::Group4;
    bool const hasRow =
        method_ == CCITT::Group3OneDimensional || method_ == CCITT::Group3TwoDimensional
            ? findRow(reader, twoDimensional)
            : (reader.fill(), reader.held > 0);
    if (!hasRow) {
      end = RowEnd::EndOfData;
      break;
    }
    row_.count = 0;
    end = twoDimensional ? decodeTwoDimensional(reader) : decodeOneDimensional(reader);
    atEndOfLine_ = end == RowEnd::EndOfLine;
    if (end == RowEnd::EndOfLine && method_ == CCITT::Group4) {
      // The first half of the code that ends the facsimile block.
      isClosed = reader.continuesEndOfBlock();
      end = row_.count == 0 ? RowEnd::NoRow : RowEnd::EndOfData;
    }
    if (end == RowEnd::NoRow) {
      end = RowEnd::EndOfData;
      break;
    }
    std::fill_n(row_.changes.begin() + row_.count, closingChanges, width_);
    fillRow(output);
    if (end == RowEnd::BadCode) {
      reader_ = {};
      really_not_expected(badTable_, badColumn_);
    }
    if (method_ == CCITT::Group3TwoDimensional || method_ == CCITT::Group4)
      std::swap(row_, reference_);
    if (method_ == CCITT::ModifiedHuffman) {
      if (options_ & CCITT::ByteAlignedRows)
        reader.alignTo(8);
      else if (options_ & CCITT::WordAlignedRows)
        reader.alignTo(16);
    }
  }
  isCutOff_ = !isClosed && (end == RowEnd::EndOfData || reader.held < 0);
  reader_ = end == RowEnd::EndOfData ? BitReader() : reader;
  return end != RowEnd::EndOfData;
}

// --- The code stream

/// Holds at least 56 bits afterwards, less only at the end of the data.
inline void Decoder::BitReader::fill() {
  if (end - next < 8) [[unlikely]] {
    fillSlowly();
    return;
  }
  std::uint64_t word;
  std::memcpy(&word, next, 8);
  // Bits above `held` are the right ones already: or-ing them in again changes nothing.
  bits |= word << held;
  next += (63 - held) >> 3;
  held |= 56;
}

void Decoder::BitReader::fillSlowly() {
  while (held < 56 && (next < end || readChunk())) {
    bits |= std::uint64_t{*next++} << held;
    held += 8;
  }
}

bool Decoder::BitReader::readChunk() {
  int got = 0;
  if (stream) stream->read(chunkBytes, chunk, got);
  if (got <= 0) {
    stream = nullptr;
    return false;
  }
  got = std::min(got, static_cast<int>(chunkBytes));
  oddChunks ^= (end - chunk) & 1;
  next = chunk;
  end = chunk + got;
  if (reversed) ReverseBits(chunk, static_cast<unsigned long>(got));
  return true;
}

inline void Decoder::BitReader::drop(int count) {
  bits >>= count;
  held -= count;
}

/// Goes on at a multiple of `unit` bits from the start of the data.
void Decoder::BitReader::alignTo(int unit) {
  if (held < 0) return;
  auto const position = ((next - chunk) + oddChunks) * 8 - held;
  int const beyond = static_cast<int>(position & (unit - 1));
  if (beyond == 0) return;
  if (held < unit) fill();
  drop(unit - beyond);
}

/// After the zeros of an end-of-line code: whether its 1 and the zeros of a second one
/// follow. Mere zeros are what a file has where it was never written.
bool Decoder::BitReader::continuesEndOfBlock() {
  fill();
  return (bits & ((2u << zerosOfEndOfLine) - 1)) == 1;
}

// --- Rows

/// Moves past the next end-of-line code and the bit that tells how the row is coded.
bool Decoder::findRow(BitReader& reader, bool& twoDimensional) {
  while (!atEndOfLine_) {
    reader.fill();
    if (reader.held <= 0) return false;
    auto const zeros =
        static_cast<unsigned int>(reader.bits & ((1u << zerosOfEndOfLine) - 1));
    if (zeros == 0) break;
    reader.drop(std::bit_width(zeros));
  }
  for (;;) {
    reader.fill();
    if (reader.held <= 0) return false;
    int const zeros = std::countr_zero(reader.bits);
    if (zeros < reader.held) {
      reader.drop(zeros + 1);
      break;
    }
    reader.drop(std::min(reader.held, 56));
  }
  atEndOfLine_ = false;
  if (method_ == CCITT::Group3TwoDimensional) {
    reader.fill();
    if (reader.held <= 0) return false;
    twoDimensional = (reader.bits & 1) == 0;
    reader.drop(1);
  }
  return true;
}

/// Takes the codes of one run that begins at column `start`. `end` becomes where it ends,
/// or how far its codes came.
inline Decoder::RowEnd Decoder::takeRun(BitReader& reader, bool black, int start,
                                        int& end) {
  end = start;
  for (;;) {
    if (reader.held < blackBits) {
      reader.fill();
      if (reader.held <= 0) return RowEnd::EndOfData;
    }
    Meaning const meaning = black ? blackTable[reader.bits & (blackTable.size() - 1)]
                                  : whiteTable[reader.bits & (whiteTable.size() - 1)];
    if (meaning.code == Code::Terminating) [[likely]] {
      reader.drop(meaning.length);
      end += meaning.value;
      return RowEnd::Complete;
    }
    if (meaning.code == Code::MakeUp) {
      reader.drop(meaning.length);
      // Endless codes may follow that no row can hold.
      end = std::min(end, width_) + meaning.value;
      continue;
    }
    if (meaning.code == Code::Invalid)
      return badCode(black ? "BlackTable" : "WhiteTable", end);
    if (reader.held < zerosOfEndOfLine)
      return RowEnd::EndOfData;  // only the padding of a byte
    reader.drop(meaning.length);
    return RowEnd::EndOfLine;
  }
}

Decoder::RowEnd Decoder::decodeOneDimensional(BitReader& reader) {
  std::int32_t* changes = row_.changes.data();
  int count = 0, column = 0;
  while (column < width_) {
    if (count + spareChanges > static_cast<int>(row_.changes.size())) {
      if (!makeRoom()) return badCode("WhiteTable", column);
      changes = row_.changes.data();
    }
    int end;
    bool const black = (count & 1) != 0;
    RowEnd const result = takeRun(reader, black, column, end);
    if (result != RowEnd::Complete || end > width_) {
      row_.count = count;
      if (result == RowEnd::EndOfData && count == 0 && end == 0) return RowEnd::NoRow;
      closeRow(column, end);
      return result;
    }
    changes[count++] = end;
    // Runs of nothing lead nowhere, and there may be any number of them.
    if (black && end == (count > 2 ? changes[count - 3] : 0)) count -= 2;
    column = end;
  }
  row_.count = count;
  return RowEnd::Complete;
}

Decoder::RowEnd Decoder::decodeTwoDimensional(BitReader& reader) {
  int const width = width_;
  std::int32_t* changes = row_.changes.data();
  int room = static_cast<int>(row_.changes.size()) - spareChanges;
  std::int32_t const* const firstAbove = reference_.changes.data();
  // The change above that the next code refers to: the first one right of `column` to the
  // other colour. The reference row ends in more changes at its width than are ever
  // looked at.
  std::int32_t const* above = firstAbove;
  int count = 0, column = 0;

  auto const stop = [&](RowEnd end, int runEnd) {
    row_.count = count;
    closeRow(count > 0 ? changes[count - 1] : 0, runEnd);
    return end;
  };
  while (column < width) {
    if (count > room) [[unlikely]] {
      if (!makeRoom()) return stop(badCode("MainTable", column), column);
      changes = row_.changes.data();
      room = static_cast<int>(row_.changes.size()) - spareChanges;
    }
    if (reader.held < modeBits) {
      reader.fill();
      if (reader.held <= 0) return stop(RowEnd::EndOfData, column);
    }
    Meaning const meaning = modeTable[reader.bits & (modeTable.size() - 1)];
    if (meaning.code == Code::Vertical) [[likely]] {
      reader.drop(meaning.length);
      int const change = *above + meaning.value;
      if (change < column) return stop(badCode("MainTable", column), column);
      if (change > width) return stop(RowEnd::Complete, 0);
      changes[count++] = change;
      column = change;
      above += meaning.value >= 0 || above == firstAbove ? 1 : -1;
    } else if (meaning.code == Code::Horizontal) {
      reader.drop(meaning.length);
      for (int i = 0; i < 2; ++i) {
        int end;
        RowEnd const result = takeRun(reader, (count & 1) != 0, column, end);
        if (result != RowEnd::Complete || end > width) return stop(result, end);
        changes[count++] = end;
        column = end;
      }
    } else if (meaning.code == Code::Pass) {
      reader.drop(meaning.length);
      column = above[1];
      above += 2;
    } else if (meaning.code == Code::Invalid) {
      return stop(badCode("MainTable", column), column);
    } else {
      // The rest of the row keeps its colour.
      bool const endOfLine = meaning.code == Code::EndOfLine;
      reader.drop(meaning.length);
      row_.count = count;
      if (!endOfLine) return RowEnd::Complete;
      if (reader.held < zerosOfEndOfLine - modeBits)  // only the padding of a byte
        return column == 0 && count == 0 ? RowEnd::NoRow : RowEnd::EndOfData;
      if ((reader.bits & ((1 << (zerosOfEndOfLine - modeBits)) - 1)) != 0)
        return badCode("EOL", column);
      reader.drop(zerosOfEndOfLine - modeBits);
      return RowEnd::EndOfLine;
    }
    while (*above <= column && *above < width) above += 2;
  }
  row_.count = count;
  return RowEnd::Complete;
}

Decoder::RowEnd Decoder::badCode(char const* table, int column) {
  badTable_ = table;
  badColumn_ = column;
  return RowEnd::BadCode;
}

/// Ends a row early: white follows, after a black run if `runEnd` says that one had
/// begun.
void Decoder::closeRow(int runStart, int runEnd) {
  if ((row_.count & 1) == 0) return;
  if (runEnd > runStart && runEnd <= width_)
    row_.changes[static_cast<std::size_t>(row_.count++)] = runEnd;
  else
    --row_.count;
}

/// Grows the list of changes. False when no row of this width has as many.
bool Decoder::makeRoom() {
  std::size_t const limit = 2 * static_cast<std::size_t>(width_) + 4 * spareChanges;
  if (row_.changes.size() >= limit) return false;
  row_.changes.resize(std::min(limit, 2 * row_.changes.size()));
  return true;
}

/// Leaves the bits behind the width as they are.
void Decoder::fillRow(std::uint8_t* row) const {
  std::memset(row, 0, static_cast<std::size_t>(width_ >> 3));
  if (width_ & 7)
    row[width_ >> 3] =
        static_cast<std::uint8_t>(row[width_ >> 3] & (0xFF >> (width_ & 7)));
  std::int32_t const* const changes = row_.changes.data();
  for (int i = 0; i < row_.count; i += 2) {
    int const start = changes[i], end = changes[i + 1];
    if (end <= start) continue;
    std::uint8_t* byte = row + (start >> 3);
    std::uint8_t* const last = row + (end >> 3);
    auto const first = static_cast<std::uint8_t>(0xFF >> (start & 7));
    auto const rest = static_cast<std::uint8_t>(0xFF00 >> (end & 7));
    if (byte == last) {
      *byte = static_cast<std::uint8_t>(*byte | (first & rest));
      continue;
    }
    *byte = static_cast<std::uint8_t>(*byte | first);
    if (last - byte > 1)
      std::memset(byte + 1, 0xFF, static_cast<std::size_t>(last - byte - 1));
    if (rest) *last = static_cast<std::uint8_t>(*last | rest);
  }
}
