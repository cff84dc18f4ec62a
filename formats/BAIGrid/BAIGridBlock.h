#pragma once

#include <cstdint>
#include <span>

/// One tile of a coverage: where its record lies, and what the record's head tells.
/// Offsets and sizes are in bytes.
class BAIGridBlock {
 public:
  /// Among the cells of an integer coverage.
  static constexpr std::int32_t noData = -2147483647;
  /// Before each record: its size in 16-bit words.
  static constexpr unsigned int sizeFieldBytes = 2;

  std::int64_t getBlockOffset() const { return offset_; }
  void setBlockOffset(std::int64_t offset) { offset_ = offset; }
  /// Without the size field; 0 when there is no tile.
  unsigned int getBlockSize() const { return size_; }
  void setBlockSize(unsigned int size) { size_ = size; }
  unsigned int getBlockType() const { return type_; }
  void setBlockType(unsigned int type) { type_ = type; }
  int getBlockMinValue() const { return minimum_; }
  void setBlockMinValue(int minimum) { minimum_ = minimum; }
  std::int64_t getBlockDataOffset() const { return dataOffset_; }
  void setBlockDataOffset(std::int64_t offset) { dataOffset_ = offset; }
  unsigned int getBlockDataSize() const { return dataSize_; }
  void setBlockDataSize(unsigned int size) { dataSize_ = size; }

  /// Takes the head of the whole record. Records that aren't compressed have neither type
  /// nor minimum, and 32 bits a cell. False when it is damaged.
  bool readBlockHeader(std::span<std::uint8_t const> record, bool isCompressed);
  /// Then decodes it to rows of `width` cells; floats as their bits. Runs may leave cells
  /// as they were. False when it is damaged.
  bool fillBlock(std::span<std::uint8_t const> record, std::span<std::int32_t> cells,
                 int width) const;

 private:
  using Data = std::span<std::uint8_t const>;
  using Cells = std::span<std::int32_t>;

  /// The sum wraps around.
  std::int32_t cellOf(std::uint32_t stored) const {
    return static_cast<std::int32_t>(stored + static_cast<std::uint32_t>(minimum_));
  }
  template <int bits>
  bool fillRawBlock(Data data, Cells cells) const;
  bool fillFFBlock(Data data, Cells cells, int width) const;
  template <typename Value>
  void fillValueRuns(Data data, Cells cells) const;
  void fillOtherBlock(Data data, Cells cells) const;

  std::int64_t dataOffset_ = 0;
  std::int64_t offset_ = 0;
  unsigned int size_ = 0;
  unsigned int type_ = 0;
  int minimum_ = 0;
  unsigned int dataSize_ = 0;
};
