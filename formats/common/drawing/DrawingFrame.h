#pragma once

#include <memory>

#include "formats/common/drawing/TrailerDirectory.h"
#include "formats/common/ReadFileBase.h"

namespace Drawing {

/// The raster of an RLC or IG4 file, without rows or columns when that is too short to
/// tell them.
class FrameBase : public CodecSupport::ReadFrameBase {
 public:
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  /// Names of another character width are other names.
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 protected:
  /// Throws when the file can't be opened.
  explicit FrameBase(Orvi::FileSpecifier const& file);
  /// The stream stays the caller's.
  explicit FrameBase(Stream& stream);

  Stream& stream() { return stream_; }

 private:
  /// Those that the file itself has.
  virtual std::unique_ptr<CodecSupport::PropertyList> readProperties() const = 0;
  void readSize();

  std::unique_ptr<Stream> const ownStream_;  // null: a client's
  Stream& stream_;
};

}  // namespace Drawing
