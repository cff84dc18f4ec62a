#pragma once

#include <cstdint>
#include <vector>

#include "filters/common/ByteTable.h"
#include "filters/common/RowFilter.h"

namespace OrviFilters {

// Each maps every sample through a copy of the first `count` entries of a table; values
// beyond them stay. Each owns its input, valid or not.

/// Valid when input and output have pixels of 8 bits.
class LUT8 : public RowFilter {
 public:
  LUT8(Orvi::RowProviderInterface* input, unsigned char const* table, int count);
  LUT8(Orvi::RowProviderInterface* input, Orvi::DataModel const& outputModel,
       unsigned char const* table, int count);

  void convertColor(Orvi::ImagePixel& color) const override;

 private:
  void startAs(Orvi::DataModel const& output, unsigned char const* table, int count);
  void makeRow(Orvi::DataBuffer& row) override;

  ByteTable table_ = identityTable;
};

/// Valid when input and output have pixels of 16 bits.
class LUT16 : public RowFilter {
 public:
  LUT16(Orvi::RowProviderInterface* input, unsigned short const* table, int count);
  LUT16(Orvi::RowProviderInterface* input, Orvi::DataModel const& outputModel,
        unsigned short const* table, int count);

  void convertColor(Orvi::ImagePixel& color) const override;

 private:
  void startAs(Orvi::DataModel const& output, unsigned short const* table, int count);
  void makeRow(Orvi::DataBuffer& row) override;

  std::vector<std::uint16_t> table_;
};

/// Valid on 8-bit RGB. Red is byte 0, whatever the channel order.
class LUT32 : public RowFilter {
 public:
  LUT32(Orvi::RowProviderInterface* input, unsigned char const* red,
        unsigned char const* green, unsigned char const* blue, int count);
  LUT32(Orvi::RowProviderInterface* input, unsigned char const* red,
        unsigned char const* green, unsigned char const* blue, unsigned char const* alpha,
        int count);

  void convertColor(Orvi::ImagePixel& color) const override;

 private:
  void makeRow(Orvi::DataBuffer& row) override;
  Orvi::RgbColor map(Orvi::RgbColor color) const;

  ColorTables colors_;
  ByteTable alphas_ = identityTable;
};

}  // namespace OrviFilters
