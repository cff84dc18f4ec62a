/*
 * Holds a row provider together with the object it reads from and forwards each call unchanged to
 * the rows. Whoever owns the wrapper has just one object to look after.
 */
#pragma once

#include <memory>
#include <utility>

#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Rows together with what they are read from, which goes after them.
template <typename Source>
class RowsWithSource : public RowProviderInterface {
 public:
  RowsWithSource(Source source, std::unique_ptr<RowProviderInterface> rows)
      : source_(std::move(source)), rows_(std::move(rows)) {}

  void getNextRow(DataBuffer& row) override { rows_->getNextRow(row); }
  int rowsRemaining() override { return rows_->rowsRemaining(); }
  Size size() const override { return rows_->size(); }
  DataModel const* dataModel() const override { return rows_->dataModel(); }
  bool hasSpanInfo() const override { return rows_->hasSpanInfo(); }
  bool getNextSpan(int& firstColumn, int& numPixels) override {
    return rows_->getNextSpan(firstColumn, numPixels);
  }
  void restartSpans() override { rows_->restartSpans(); }
  int numSpans() override { return rows_->numSpans(); }
  int bytesPerRow() const override { return rows_->bytesPerRow(); }
  bool isValid() const override { return rows_->isValid(); }

 private:
  // Must stay declared before rows_: members are destroyed in reverse order, so the rows go while
  // their source still exists.
  Source source_;
  std::unique_ptr<RowProviderInterface> rows_;
};

}  // namespace Orvi
