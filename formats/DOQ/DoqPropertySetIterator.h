#pragma once

#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/io/FormatStreamIo.h"

class DoqPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// A new list of all that the header of an open stream tells in full; empty for null.
  static DoqPropertySetIterator* createIterator(FormatStreamIo* stream);
};
