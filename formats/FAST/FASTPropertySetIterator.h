#pragma once

#include "core/base/FileSpecifier.h"
#include "core/property/FormatCodecPropertySetIterator.h"

class FASTDataSet;

class FASTPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// A new list of a frame's properties; null without a data set or such a frame.
  static FASTPropertySetIterator* createIterator(Orvi::FileSpecifier const& bandFile,
                                                 FASTDataSet const* dataSet, int frame);
};
