#include "formats/common/write/EarlyWriteFile.h"

namespace CodecSupport {

EarlyWriteFile::EarlyWriteFile(Orvi::ImageFormatCodec const& codec,
                               Orvi::SeekableDataStreamInterface* clientStream)
    : WriteFileBase(codec), clientStream_(clientStream) {}

bool EarlyWriteFile::setFileName(Orvi::FileSpecifier const& file) {
  if (file.type() != Orvi::FileSpecifier::Path) return false;
  // The file of an earlier name goes first: the new name may be the same.
  output_.reset();
  auto output = std::make_unique<OutputFile>();
  output->createOrThrow(file);
  output_ = std::move(output);
  file_ = file;
  clientStream_ = nullptr;
  return true;
}

Orvi::SeekableDataStreamInterface* EarlyWriteFile::openOutput() {
  if (clientStream_)
    return clientStream_->open(Orvi::DataStreamInterface::Write) ? clientStream_
                                                                 : nullptr;
  // A failed write has removed the file.
  if (!output_) {
    output_ = std::make_unique<OutputFile>();
    if (!output_->create(file_)) return nullptr;
  }
  return &output_->stream();
}

int EarlyWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                        Orvi::RowIteratorInterface* rows) {
  struct Release {
    std::unique_ptr<OutputFile>& output;
    ~Release() { output.reset(); }
  } const release{output_};
  return checkAndWrite(frame, rows);
}

bool EarlyWriteFile::writeFrame(WriteFrameBase& frame, int bitsPerPixel,
                                Write const& write) {
  auto* const stream = openOutput();
  if (!stream || !write(*stream) || !stream->reset()) return false;
  return frame.finish(bitsPerPixel,
                      [&] { return isWritten_ = clientStream_ || output_->complete(); });
}

}  // namespace CodecSupport
