#pragma once

#include "formats/common/read/RawRaster.h"
#include "formats/FAST/FASTHeader.h"

class FASTDataSet;

/// Rows of a band file, whose FASTFileIO handle stays the caller's.
class FASTRowIterator : public CodecSupport::RawRowIterator {
 protected:
  FASTRowIterator(void* file, int rows, int columns, int rowBytes);
};

/// Rows that the data set says are not stored are 0.
class FASTRowIterator_8_8 : public FASTRowIterator {
 public:
  FASTRowIterator_8_8(void* file, FASTDataSet const* dataSet,
                      AdmHeader::_FASTBand const* band, int rows, int columns,
                      int rowBytes);

  void getRow(Orvi::DataBuffer* row) override;

 private:
  int const storedRows_;
};
