#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/codec/DataStreamInterface.h"
#include "formats/common/io/StreamReader.h"
#include "formats/common/libraries/JpegCoder.h"
#include "formats/common/RowIteratorBase.h"

/// Rows of grey or of red, green, blue and 255, decoded when they are asked for. They are
/// read once. From the first error on, `getRow` throws; data that end early are none.
class JfifRowIterator : public CodecSupport::RowIteratorBase {
 public:
  /// The decompressor has read from `stream` the header of a grey, RGB or CMYK file.
  JfifRowIterator(std::unique_ptr<CodecSupport::JpegDecompressor> jpeg,
                  std::unique_ptr<CodecSupport::StreamReader> stream);

  /// Zeros behind the last row.
  void getRow(Orvi::DataBuffer* row) override;
  /// Reads all of a file that has several scans.
  bool beginReadingRows() override;
  void doneReadingRows() override;

 private:
  /// Throws when libjpeg would hold a huge picture that the stream is too short for.
  void requireData();
  /// Decodes up to the current row. False when that has failed, now or before.
  bool readRows();

  std::unique_ptr<CodecSupport::JpegDecompressor> const jpeg_;
  std::unique_ptr<CodecSupport::StreamReader> const stream_;
  Orvi::DataBuffer decoded_;
};
