#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// The rows of a pipeline as a writing codec pulls them. Reports progress to the
/// session's callback, which may cancel.
class RowProviderToRowIterator : public RowIteratorInterface {
 public:
  /// Takes the provider over, also when it throws.
  explicit RowProviderToRowIterator(RowProviderInterface* provider);
  ~RowProviderToRowIterator() override;

  int rowBytes() override;
  void getRow(DataBuffer* row) override;
  bool incrementRowPointer() override;
  int numRows() override;
  int numColumns() override;
  bool beginReadingRows() override;
  void doneReadingRows() override;

 private:
  void report(int rowsDone);

  std::unique_ptr<RowProviderInterface> provider_;
  DataBuffer row_;
  int rowBytes_;
  int numRows_;
  int numColumns_;
  int rowsDelivered_ = 0;
  int progressInterval_;
  int rowsSinceReport_ = 0;
  int lastReport_ = 0;
  bool continue_ = true;
};

}  // namespace Orvi
