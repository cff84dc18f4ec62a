#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "formats/common/io/ByteReader.h"
#include "formats/common/read/CodedRowIterator.h"
#include "formats/PCX/PcxHeader.h"

/// Rows that are stored as one line for each plane, plainly or in runs.
class PcxRowIteratorUC : public CodecSupport::CodedRowIterator {
 protected:
  PcxRowIteratorUC(Orvi::SeekableDataStreamInterface& stream, PcxHeader const& header,
                   int rowBytes);

  /// The next line without its padding, until the next call. Throws when the file lacks
  /// one of its pixels, and for the last line of a file that lacks some of its palette.
  std::span<std::uint8_t const> decodeLineFromFile();
  void dropCarriedRun() { carriedCount_ = 0; }

  PcxHeader const header_;

 private:
  bool restart() override;
  /// Answers how many bytes of the line there were.
  int decodeRuns();
  bool hasReadIntoPalette() const;

  Orvi::SeekableDataStreamInterface& stream_;
  std::optional<CodecSupport::ByteReader> bytes_;
  std::vector<std::uint8_t> line_;
  int linesLeft_ = 0;
  int carriedCount_ = 0;  // of a run that passed the end of the line before
  std::uint8_t carriedValue_ = 0;
};

class PcxRowIterator_1_1 : public PcxRowIteratorUC {
 public:
  PcxRowIterator_1_1(Orvi::SeekableDataStreamInterface& stream, PcxHeader const& header);

 private:
  void decodeRow(std::span<std::uint8_t> row) override;
};

class PcxRowIterator_4_8 : public PcxRowIteratorUC {
 public:
  /// Grey levels are spread over 0 to 255; palette indexes stay as they are.
  PcxRowIterator_4_8(Orvi::SeekableDataStreamInterface& stream, PcxHeader const& header,
                     bool isGrey);

 private:
  void decodeRow(std::span<std::uint8_t> row) override;

  int const factor_;
};

class PcxRowIterator_8_8 : public PcxRowIteratorUC {
 public:
  /// A grey level is the red of its entry in `palette`.
  PcxRowIterator_8_8(Orvi::SeekableDataStreamInterface& stream, PcxHeader const& header,
                     bool isGrey, std::span<std::uint8_t const> palette);

 private:
  void decodeRow(std::span<std::uint8_t> row) override;

  std::vector<std::uint8_t> levels_;  // none: palette indexes
};

class PcxRowIterator_24_32 : public PcxRowIteratorUC {
 public:
  PcxRowIterator_24_32(Orvi::SeekableDataStreamInterface& stream,
                       PcxHeader const& header);

 private:
  void decodeRow(std::span<std::uint8_t> row) override;
};

/// One bit of each pixel in each plane, the lowest first.
class PcxRowIterator_planar : public PcxRowIteratorUC {
 public:
  PcxRowIterator_planar(Orvi::SeekableDataStreamInterface& stream,
                        PcxHeader const& header);

 private:
  void decodeRow(std::span<std::uint8_t> row) override;
};
