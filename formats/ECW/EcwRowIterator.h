#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "formats/common/read/ScaledReadBase.h"
#include "formats/ECW/EcwView.h"

/// Rows through a view of their own: several of one frame read independently.
class EcwRowIteratorUC : public CodecSupport::ScaledRowIteratorBase {
 public:
  /// Throws when the file no longer opens, is cut off, or the region is refused.
  bool beginReadingRows() override;

 protected:
  EcwRowIteratorUC(Orvi::FileSpecifier const& file, int rows, int columns, int bands);

  /// Has `read(EcwView&, std::uint8_t* pixels)` fill the row with the next line, after
  /// those that were skipped. Answers its pixels.
  template <typename Read>
  std::span<std::uint8_t> readLine(Orvi::DataBuffer* row, Read read);

 private:
  std::unique_ptr<EcwView> const view_;
  int const bands_;
  bool isReadable_ = false;
  int linesDecoded_ = 0;
};

class EcwRowIteratorUC_8_8 : public EcwRowIteratorUC {
 public:
  EcwRowIteratorUC_8_8(Orvi::FileSpecifier const& file, int rows, int columns)
      : EcwRowIteratorUC(file, rows, columns, 1) {}

  void getRow(Orvi::DataBuffer* row) override;
};

class EcwRowIteratorUC_24_32 : public EcwRowIteratorUC {
 public:
  EcwRowIteratorUC_24_32(Orvi::FileSpecifier const& file, int rows, int columns)
      : EcwRowIteratorUC(file, rows, columns, 3) {}

  void getRow(Orvi::DataBuffer* row) override;
};

class EcwRowIteratorUC_32_32 : public EcwRowIteratorUC {
 public:
  EcwRowIteratorUC_32_32(Orvi::FileSpecifier const& file, int rows, int columns)
      : EcwRowIteratorUC(file, rows, columns, 4) {}

  void getRow(Orvi::DataBuffer* row) override;

 private:
  std::vector<std::uint8_t> bandLines_;
};
