#pragma once

#include <memory>
#include <optional>

#include "formats/common/read/ScaledReadBase.h"
#include "formats/JPEG2000/Jp2GeoReference.h"
#include "formats/JPEG2000/Jp2View.h"

/// An open JPEG 2000 file. Copies share what is open and is known of it.
class Jpeg2000ReadFile : public CodecSupport::ReadFileBase {
 public:
  Jpeg2000ReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
                   Orvi::FindFileInterface* finder);

  /// Throws when the file didn't open, or has other than 1, 3 or 4 bands.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::shared_ptr<Jp2Image const> image_;  // may be null
  std::optional<Jp2GeoReference> place_;
};

class Jpeg2000ReadFileFrame : public CodecSupport::ScaledFrameBase {
 public:
  Jpeg2000ReadFileFrame(std::shared_ptr<Jp2Image const> image,
                        std::optional<Jp2GeoReference> place);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  Jp2View view_;
  std::optional<Jp2GeoReference> const place_;
};
