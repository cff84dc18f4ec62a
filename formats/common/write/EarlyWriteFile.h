#pragma once

#include <functional>
#include <memory>

#include "formats/common/io/OutputFile.h"
#include "formats/common/WriteFileBase.h"

namespace CodecSupport {

/// An image of one frame whose file is created as soon as it is named, and goes again
/// unless the frame is completed. A client's stream is left open.
class EarlyWriteFile : public WriteFileBase {
 public:
  /// The stream stays the caller's.
  explicit EarlyWriteFile(Orvi::ImageFormatCodec const& codec,
                          Orvi::SeekableDataStreamInterface* clientStream = nullptr);

  /// Throws when the file exists or can't be created.
  bool setFileName(Orvi::FileSpecifier const& file) override;
  /// When the frame is refused or its write fails nothing stays, and the caller may try
  /// again.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) final;

 protected:
  using Write = std::function<bool(Orvi::SeekableDataStreamInterface&)>;

  /// Throws for what the format can't store, else answers as `writeFrame`.
  virtual bool checkAndWrite(Orvi::WriteImageFileFrameInterface* frame,
                             Orvi::RowIteratorInterface* rows) = 0;

  bool isWritten() const { return isWritten_; }
  bool writesToClient() const { return clientStream_ != nullptr; }
  /// Calls `write`, then writes the side files of `frame`. Answers whether it answered
  /// true and every byte arrived.
  bool writeFrame(WriteFrameBase& frame, int bitsPerPixel, Write const& write);

 private:
  Orvi::SeekableDataStreamInterface* openOutput();

  Orvi::SeekableDataStreamInterface* clientStream_;
  std::unique_ptr<OutputFile> output_;
  bool isWritten_ = false;
};

}  // namespace CodecSupport
