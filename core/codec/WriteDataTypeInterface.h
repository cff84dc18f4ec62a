#pragma once

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// Second base of write frames that tell signed and floating-point samples from unsigned
/// ones.
class WriteDataTypeInterface {
 public:
  WriteDataTypeInterface() = default;
  virtual ~WriteDataTypeInterface() = default;

  virtual bool setDataType(DataModelAttributes::DataType type) = 0;
};

}  // namespace Orvi
