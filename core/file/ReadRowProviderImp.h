#pragma once

#include <memory>

#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/pipeline/WholeRows.h"

namespace Orvi {

/// The rows of a codec as rows of a pipeline. They keep the frame that they are read
/// from.
class ReadRowProviderImp : public WholeRows {
 public:
  /// Takes the iterator over, also when it throws.
  ReadRowProviderImp(RowIteratorInterface* rows, DataModel const* model,
                     std::shared_ptr<ReadImageFileFrameInterface> frame);
  ReadRowProviderImp(ReadRowProviderImp const& other) = delete;
  ReadRowProviderImp& operator=(ReadRowProviderImp const& other) = delete;
  ~ReadRowProviderImp() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  Size size() const override;
  DataModel const* dataModel() const override;

 private:
  std::shared_ptr<ReadImageFileFrameInterface> frame_;  // goes after its rows
  std::unique_ptr<RowIteratorInterface> rows_;
  std::unique_ptr<DataModel> model_;
  Size size_;

 protected:
  int rowsRemaining_ = 0;
};

}  // namespace Orvi
