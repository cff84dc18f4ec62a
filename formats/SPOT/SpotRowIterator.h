#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "formats/common/read/RawRaster.h"

class SpotHeader;

/// Stream and header, a decodable one, stay the caller's.
class SpotRowIterator : public CodecSupport::RawRowIterator {
 public:
  enum RgbBandOrder : std::int32_t { RedGreenBlue = 0, BlueGreenRed = 1 };

 protected:
  using Lut = std::array<std::uint8_t, 256>;

  SpotRowIterator(Orvi::SeekableDataStreamInterface* stream, SpotHeader const* header,
                  int rowBytes);

  SpotHeader const& header_;
};

/// The only band of an 8-bit image, through its table.
class SpotRowIterator_8_8 : public SpotRowIterator {
 public:
  SpotRowIterator_8_8(Orvi::SeekableDataStreamInterface* stream,
                      SpotHeader const* header);

  void getRow(Orvi::DataBuffer* row) override;
  /// Copies 256 bytes; null removes the table.
  void setLut(unsigned char const* table);

 private:
  int recordSkipBytes_ = 0;
  std::optional<Lut> lut_;
};

/// 8-bit bands as pixels of red, green, blue and alpha.
class SpotColorRowIterator : public SpotRowIterator {
 public:
  void getRow(Orvi::DataBuffer* row) override;
  /// Copies 256 bytes of each; a null `red` removes all three.
  void setLuts(unsigned char const* red, unsigned char const* green,
               unsigned char const* blue);

 protected:
  SpotColorRowIterator(Orvi::SeekableDataStreamInterface* stream,
                       SpotHeader const* header, RgbBandOrder order, bool hasAlpha);

 private:
  void readInterleaved(Orvi::DataBuffer& row);
  void readBands(Orvi::DataBuffer& row);

  RgbBandOrder const order_;
  bool const hasAlpha_;
  std::optional<std::array<Lut, 3>> luts_;
};

class SpotRowIterator_24_32 : public SpotColorRowIterator {
 public:
  SpotRowIterator_24_32(Orvi::SeekableDataStreamInterface* stream,
                        SpotHeader const* header, RgbBandOrder order)
      : SpotColorRowIterator(stream, header, order, false) {}
};

/// A fourth band is the alpha.
class SpotRowIterator_32_32 : public SpotColorRowIterator {
 public:
  SpotRowIterator_32_32(Orvi::SeekableDataStreamInterface* stream,
                        SpotHeader const* header, RgbBandOrder order)
      : SpotColorRowIterator(stream, header, order, true) {}
};

/// The samples of one band, in the machine's byte order.
class SpotRowIterator_Band : public SpotRowIterator {
 public:
  SpotRowIterator_Band(Orvi::SeekableDataStreamInterface* stream,
                       SpotHeader const* header, int band);

  void getRow(Orvi::DataBuffer* row) override;

 private:
  template <typename Sample>
  void readSamples(Orvi::DataBuffer& row);

  int const band_;
};
