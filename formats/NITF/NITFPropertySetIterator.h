#pragma once

#include "core/property/FormatCodecPropertySetIterator.h"

class NITFDataSet;

class NITFPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// A new list of what the file tells about a frame; null when it has no such frame.
  static NITFPropertySetIterator* createIterator(NITFDataSet const* dataSet, int frame);
};
