#pragma once

#include <cstdint>

#include "core/codec/DataStreamInterface.h"

namespace Orvi {

class SeekableDataStreamInterface : public DataStreamInterface {
 public:
  enum SeekBase : std::int32_t { FromStart = 0, FromEnd = 1, FromCurrent = 2 };

  /// The new position from the start of the stream, -1 when that doesn't fit or can't be
  /// reached.
  virtual int seek(int offset, SeekBase base) = 0;
};

}  // namespace Orvi
