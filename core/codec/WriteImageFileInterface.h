#pragma once

#include "core/base/FileSpecifier.h"

namespace Orvi {

class ImageFormatCodec;
class RowIteratorInterface;
class WriteImageFileFrameInterface;

/// A file being written.
class WriteImageFileInterface {
 public:
  WriteImageFileInterface() = default;
  virtual ~WriteImageFileInterface() = default;

  /// A new description of a frame to write. It may outlive this file.
  virtual WriteImageFileFrameInterface* newWriteImageFileFrameInterface() = 0;
  virtual ImageFormatCodec const* formatCodec() const = 0;
  /// False for a specifier that isn't a plain path.
  virtual bool setFileName(FileSpecifier const& file) = 0;
  virtual FileSpecifier const& fileName() const = 0;
  virtual int numFilesInClosureSet() = 0;
  virtual FileSpecifier getClosureSetMember(int index) = 0;
  /// Pulls all rows. Answers how many frames are written by now: this one is among them
  /// when that has grown.
  virtual int writeImageFileFrame(WriteImageFileFrameInterface* frame,
                                  RowIteratorInterface* rows) = 0;
};

}  // namespace Orvi
