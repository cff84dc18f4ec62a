/*
 * Appends headers, tables and pixel data to one growing byte vector and notes a 24-byte directory
 * entry for the parts that need one. An entry records where the bytes end at that moment, so it
 * has to be made before its data is added. The result is taken either bare or with a 504-byte
 * trailer that holds the entries. Numbers given to `words` are stored high byte first, those
 * stored by `put` in the machine's own byte order.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <vector>

namespace testsupport {

/// Builds an RLC or IG4 file, byte by byte.
class DrawingFile {
 public:
  using Bytes = std::vector<std::uint8_t>;

  struct Parameters {
    double x = 100, y = 200, scale = 1, pixelSize = 0.5, degrees = 0;
    std::int16_t quarterTurns = 0, color = 0x107;
    std::string_view name = {};
  };
  struct Edit {
    std::int8_t shape, operation;
    std::int16_t numPoints;
    std::vector<double> values;
  };

  DrawingFile(int rows, int columns) : rows_(rows), columns_(columns) {
    words({rows, columns});
  }

  DrawingFile& words(std::vector<int> const& numbers) {
    for (int const number : numbers) {
      bytes_.push_back(number >> 8);
      bytes_.push_back(number);
    }
    return *this;
  }
  DrawingFile& data(Bytes const& more) {
    bytes_.insert(bytes_.end(), more.begin(), more.end());
    return *this;
  }

  /// An entry for what is added next.
  DrawingFile& entry(std::int16_t type, std::int64_t value = 0, std::int16_t count = 0) {
    Bytes entry(24);
    put(entry, 0, type);
    put(entry, 6, count);
    put<std::int64_t>(entry, 8, bytes_.size());
    put(entry, 16, value);
    entries_.push_back(entry);
    return *this;
  }
  DrawingFile& rasterHeader(Parameters const& parameters) {
    Bytes size(8);
    put<std::uint16_t>(size, 4, rows_);
    put<std::uint16_t>(size, 6, columns_);
    return entry(2).data(size).data(record(parameters));
  }
  DrawingFile& reference(Parameters const& parameters) {
    return entry(4).data(record(parameters));
  }
  DrawingFile& stripTable(std::int16_t rowsPerStrip,
                          std::vector<std::int64_t> positions) {
    // A head of 8 bytes and 256 positions: 8 + 256 * 8 = 2056. Further positions are dropped, yet
    // the count at 0 includes them.
    Bytes table(2056);
    put<std::int16_t>(table, 0, positions.size());
    put(table, 2, rowsPerStrip);
    for (std::size_t i = 0; i < positions.size() && i < 256; ++i)
      put(table, 8 + 8 * i, positions[i]);
    return entry(3).data(table);
  }
  DrawingFile& edits(std::vector<Edit> const& all) {
    entry(5, 168 * all.size(), all.size());
    for (Edit const& edit : all) {
      // Takes at most 20 values, as 8 + 20 * 8 = 168; `numPoints` is stored as given and need not
      // agree with them.
      Bytes record(168);
      put(record, 0, edit.shape);
      put(record, 1, edit.operation);
      put(record, 2, edit.numPoints);
      for (std::size_t i = 0; i < edit.values.size(); ++i)
        put(record, 8 + 8 * i, edit.values[i]);
      data(record);
    }
    return *this;
  }

  Bytes const& plain() const { return bytes_; }
  Bytes withDirectory(std::uint16_t formatCode) const {
    return withDirectory(formatCode, entries_.size());
  }
  Bytes withDirectory(std::uint16_t formatCode, std::int16_t claimedEntries) const {
    // Has room for 20 entries: 24 + 20 * 24 = 504. `claimedEntries` may differ from the number
    // that is really there.
    Bytes trailer(504);
    std::memcpy(&trailer[8], "\x1A\x1A\x55\x64\x73\x82\x43\x4A", 8);
    put(trailer, 22, claimedEntries);
    for (std::size_t i = 0; i < entries_.size(); ++i)
      std::ranges::copy(entries_[i], &trailer[24 + 24 * i]);
    // Lies inside the slot of the first entry, which starts at 24, so it must be written after the
    // entries are copied.
    put(trailer, 26, formatCode);
    return DrawingFile(*this).data(trailer).plain();
  }

 private:
  template <typename T>
  static void put(Bytes& to, std::size_t offset, T value) {
    std::memcpy(&to[offset], &value, sizeof value);
  }
  static Bytes record(Parameters const& given) {
    Bytes record(208);
    std::size_t offset = 0;
    for (double const value :
         {given.x, given.y, given.scale, given.pixelSize, given.degrees})
      put(record, 8 * offset++, value);
    put(record, 44, given.quarterTurns);
    put(record, 48, given.color);
    // A name of 144 characters fills the record to its end, 64 + 144 = 208, with no 0 after it; a
    // longer one is cut.
    given.name.copy(reinterpret_cast<char*>(&record[64]), 144);
    return record;
  }

  int rows_, columns_;
  Bytes bytes_;
  std::vector<Bytes> entries_;
};

}  // namespace testsupport
