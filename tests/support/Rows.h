#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "core/base/Size.h"
#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace testsupport {

/// First column and number of pixels that hold data.
struct Span {
  int start, count;
};

/// Rows out of memory, as a codec or an image would give them.
/// Rows beyond those given are 0. Counts the live objects, so that tests see who deletes.
class MemoryRows : public Orvi::RowProviderInterface {
 public:
  /// `rows` holds all rows one after the other, `bytesPerRow()` bytes each.
  MemoryRows(Orvi::Size size, Orvi::DataModel const& model,
             std::vector<std::uint8_t> rows = {});
  ~MemoryRows() override;

  /// Spans of every row, the same for all.
  MemoryRows& withSpans(std::vector<Span> spans);
  /// `getNextRow` throws at this row (from 0).
  MemoryRows& failingAt(int row);

  static int alive();

  void getNextRow(Orvi::DataBuffer& row) override;
  int rowsRemaining() override;
  Orvi::Size size() const override;
  Orvi::DataModel const* dataModel() const override;
  bool hasSpanInfo() const override;
  bool getNextSpan(int& start, int& count) override;
  void restartSpans() override;
  int numSpans() override;
  int bytesPerRow() const override;
  bool isValid() const override;

 private:
  Orvi::Size size_;
  std::unique_ptr<Orvi::DataModel> model_;
  std::vector<std::uint8_t> rows_;
  std::vector<Span> spans_;
  std::size_t nextSpan_ = 0;
  int nextRow_ = 0;
  int failingRow_ = -1;
};

/// All remaining rows one after the other, `bytesPerRow()` bytes each. Deletes the
/// provider.
std::vector<std::uint8_t> collectRows(
    std::unique_ptr<Orvi::RowProviderInterface> provider);

/// Bytes that look like a picture to no codec, the same for the same seed.
std::vector<std::uint8_t> randomBytes(std::size_t count, unsigned seed);

}  // namespace testsupport
