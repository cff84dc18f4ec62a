#pragma once

namespace Orvi {

class DataStreamInterface;
class ReadImageFileInterface;
class WriteImageFileInterface;

/// Second base of codecs that read and write data streams.
class ImageFormatCodecStreamingInterface {
 public:
  ImageFormatCodecStreamingInterface() = default;
  virtual ~ImageFormatCodecStreamingInterface() = default;

  /// The caller owns the file; the stream stays whose it is, and must outlive the file.
  virtual ReadImageFileInterface* openImage(DataStreamInterface* stream) const = 0;
  virtual WriteImageFileInterface* writeImage(DataStreamInterface* stream) const = 0;
};

}  // namespace Orvi
