#pragma once

#include <memory>
#include <optional>

#include "formats/common/read/ScaledReadBase.h"
#include "formats/ECW/EcwProperties.h"

/// An open ECW file. Nothing is read before its frame is asked for.
class EcwReadFile : public CodecSupport::ReadFileBase {
 public:
  EcwReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);

  /// The one frame, whatever the index.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;
};

class EcwReadFileFrame : public CodecSupport::ScaledFrameBase {
 public:
  /// Empty when the file doesn't open. Throws for other than 1, 3 or 4 bands.
  explicit EcwReadFileFrame(Orvi::FileSpecifier const& file);

  Orvi::RowIteratorInterface* getRowIterator() override;
  /// Null for an empty frame.
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ScaledFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  Orvi::FileSpecifier const file_;
  std::optional<EcwCorrelation> correlation_;
  std::unique_ptr<FormatStreamIo> keptOpen_;
};
