#pragma once

#include <memory>
#include <optional>

#include "formats/common/read/ScaledReadBase.h"
#include "formats/JPEG2000/Jp2GeoReference.h"
#include "formats/JPEG2000/Jp2View.h"

/// An open JPEG 2000 file. Nothing is read before its frame is asked for.
class Jpeg2000ReadFile : public CodecSupport::ReadFileBase {
 public:
  Jpeg2000ReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
                   Orvi::FindFileInterface* finder);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;
};

class Jpeg2000ReadFileFrame : public CodecSupport::ScaledFrameBase {
 public:
  /// Throws when the file doesn't open, or has other than 1, 3 or 4 bands.
  explicit Jpeg2000ReadFileFrame(Orvi::FileSpecifier const& file);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  std::unique_ptr<Jp2View> const view_;
  std::optional<Jp2GeoReference> place_;
};
