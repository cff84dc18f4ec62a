#pragma once

#include "formats/common/drawing/DrawingFrame.h"

class Ig4ReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  Ig4ReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  FormatStreamIo const heldOpen_;
};

class Ig4ReadFileFrame : public Drawing::FrameBase {
 public:
  explicit Ig4ReadFileFrame(Orvi::FileSpecifier const& file);

  /// Throws "Corrupt image file" unless the strips lie in the file and hold all rows.
  Orvi::RowIteratorInterface* getRowIterator() override;

 private:
  std::unique_ptr<CodecSupport::PropertyList> readProperties() const override;

  Orvi::FileSpecifier const file_;
};
