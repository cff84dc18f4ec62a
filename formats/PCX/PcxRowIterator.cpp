/*
 * Decodes the rows of a PCX image from plain or run-length coded lines. PcxRowIteratorUC fetches
 * one line of one plane at a time into a shared buffer, and its subclasses turn those lines into
 * rows. Lines come strictly in file order, and a run may go on into the next line, so each call
 * depends on the state left by the one before. restart has to run before the first line is
 * fetched.
 */
#include "formats/PCX/PcxRowIterator.h"

#include <algorithm>
#include <cstring>

#include "formats/common/CodecSupport.h"

namespace {

/// Runs are filled to this length, which takes no loop; what follows overwrites the rest.
constexpr int filledBytes = PcxHeader::longestRun + 1;

}  // namespace

PcxRowIteratorUC::PcxRowIteratorUC(Orvi::SeekableDataStreamInterface& stream,
                                   PcxHeader const& header, int rowBytes)
    : CodedRowIterator(header.rows, header.columns, rowBytes),
      header_(header),
      stream_(stream),
      line_(header.bytesPerLine + filledBytes) {}

bool PcxRowIteratorUC::restart() {
  bytes_.emplace(stream_, PcxHeader::bytes);
  linesLeft_ = header_.rows * header_.planes;
  // Otherwise a second pass would begin with the tail of a run from the first.
  dropCarriedRun();
  return true;
}

int PcxRowIteratorUC::decodeRuns() {
  CodecSupport::ByteReader& bytes = *bytes_;
  std::uint8_t* const line = line_.data();
  int const length = header_.bytesPerLine;
  int filled = carriedCount_;
  std::uint8_t value = carriedValue_;
  // Lays down what is left of the last run. That is at most 62 copies, as a run of 63 starts at
  // the latest on a line's last byte, so 64 cover it.
  std::memset(line, value, filledBytes);
  while (filled < length) {
    int count = 1;
    value = bytes.take();
    // 0xC5 0x20 stands for five bytes 0x20. The fill starts before `length`, so its 64 bytes stay
    // within the room line_ has behind the line.
    if (value >= PcxHeader::runMark) {
      count = value & PcxHeader::longestRun;
      value = bytes.take();
      std::memset(line + filled, value, filledBytes);
    } else {
      line[filled] = value;
    }
    // Comes before the count is added, so that a run cut off by the end of the file adds no
    // pixels.
    if (bytes.hasEnded()) break;
    filled += count;
  }
  // If 98 of 100 bytes are filled and a run of 5 follows, 3 carry over.
  carriedCount_ = std::max(filled - length, 0);
  carriedValue_ = value;
  return filled;
}

/// The palette is found from the file's end, so in a cut file it begins among the pixels
/// and all colours are wrong. Nothing else tells that.
bool PcxRowIteratorUC::hasReadIntoPalette() const {
  // The last line may lack its padding, each byte of which takes at most two.
  int const slack = 2 * (header_.bytesPerLine - header_.usedLineBytes());
  // With one byte of padding the slack is 2: for a palette at 10000, position 10002 passes and
  // 10003 fails.
  return header_.endPaletteStart != 0 &&
         bytes_->position() - slack > header_.endPaletteStart;
}

std::span<std::uint8_t const> PcxRowIteratorUC::decodeLineFromFile() {
  if (!bytes_) CodecSupport::failCorrupt();
  int const used = header_.usedLineBytes();
  auto const pixels = std::span(line_).first(used);
  if (header_.encoding == PcxHeader::RunLength) {
    // Compared with the used bytes, not the whole line, so padding lost at the file's end does no
    // harm.
    if (decodeRuns() < used) CodecSupport::failCorrupt();
  } else {
    bytes_->take(pixels);
    if (bytes_->hasEnded()) CodecSupport::failCorrupt();
    bytes_->skip(header_.bytesPerLine - used);
  }
  if (--linesLeft_ <= 0 && hasReadIntoPalette()) CodecSupport::failCorrupt();
  return pixels;
}

PcxRowIterator_1_1::PcxRowIterator_1_1(Orvi::SeekableDataStreamInterface& stream,
                                       PcxHeader const& header)
    : PcxRowIteratorUC(stream, header, header.usedLineBytes()) {}

void PcxRowIterator_1_1::decodeRow(std::span<std::uint8_t> row) {
  // White is the set bit of most files, and black that of our rows.
  std::ranges::transform(decodeLineFromFile(), row.begin(),
                         [](std::uint8_t bits) { return ~bits; });
  // Inverting has set the unused zero bits; 13 columns give the mask 0xF8, which keeps the five in
  // use.
  if (columns_ % 8 != 0) row.back() &= static_cast<std::uint8_t>(0xFF00 >> columns_ % 8);
}

PcxRowIterator_4_8::PcxRowIterator_4_8(Orvi::SeekableDataStreamInterface& stream,
                                       PcxHeader const& header, bool isGrey)
    : PcxRowIteratorUC(stream, header, header.columns), factor_(isGrey ? 17 : 1) {}

void PcxRowIterator_4_8::decodeRow(std::span<std::uint8_t> row) {
  auto const line = decodeLineFromFile();
  // The high half of a byte is the left pixel: 0xA3 gives 10 and 3, or 170 and 51 when grey.
  for (std::size_t x = 0; x < row.size(); ++x)
    row[x] = factor_ * (x % 2 == 0 ? line[x / 2] >> 4 : line[x / 2] & 15);
}

PcxRowIterator_8_8::PcxRowIterator_8_8(Orvi::SeekableDataStreamInterface& stream,
                                       PcxHeader const& header, bool isGrey,
                                       std::span<std::uint8_t const> palette)
    : PcxRowIteratorUC(stream, header, header.columns) {
  // The levels are copied, so `palette` needn't outlive the constructor.
  if (isGrey)
    for (std::size_t i = 0; i < palette.size(); i += 3) levels_.push_back(palette[i]);
}

void PcxRowIterator_8_8::decodeRow(std::span<std::uint8_t> row) {
  auto const line = decodeLineFromFile();
  if (levels_.empty())
    std::ranges::copy(line, row.begin());
  else
    std::ranges::transform(line, row.begin(),
                           [levels = levels_.data()](int i) { return levels[i]; });
}

PcxRowIterator_24_32::PcxRowIterator_24_32(Orvi::SeekableDataStreamInterface& stream,
                                           PcxHeader const& header)
    : PcxRowIteratorUC(stream, header, 4 * header.columns) {}

void PcxRowIterator_24_32::decodeRow(std::span<std::uint8_t> row) {
  // A run may pass from one plane to the next here, but not from row to row.
  dropCarriedRun();
  // Sets the fourth byte of each pixel, which the three planes leave alone.
  std::ranges::fill(row, 255);
  for (std::size_t channel = 0; channel < 3; ++channel) {
    auto const line = decodeLineFromFile();
    for (std::size_t x = 0; x < line.size(); ++x) row[4 * x + channel] = line[x];
  }
}

PcxRowIterator_planar::PcxRowIterator_planar(Orvi::SeekableDataStreamInterface& stream,
                                             PcxHeader const& header)
    : PcxRowIteratorUC(stream, header, header.columns) {}

void PcxRowIterator_planar::decodeRow(std::span<std::uint8_t> row) {
  int const factor = header_.saysGrey ? 255 / ((1 << header_.planes) - 1) : 1;
  std::ranges::fill(row, 0);
  for (int plane = 0; plane < header_.planes; ++plane) {
    auto const line = decodeLineFromFile();
    int const weight = factor << plane;
    // Pixel 10 is in byte 1, five bits up. Each plane is added before the next is fetched, because
    // that overwrites `line`.
    for (std::size_t x = 0; x < row.size(); ++x)
      row[x] += weight * (line[x / 8] >> (7 - x % 8) & 1);
  }
}
