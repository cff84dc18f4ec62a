#pragma once

#include <array>
#include <cstdint>

#include "core/property/FormatCodecExternalCorrelationBase.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/common/geo/SideFileOwner.h"
#include "formats/SPOT/DidorezFormatCodec.h"

class SpotHeader;

class SpotPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// The image's place, and the header or world file that tells it. Nothing is read from
/// that file or written to it here.
class SpotGeoCorrelation : public Orvi::FormatCodecGeoCorrelation,
                           public Orvi::FormatCodecExternalCorrelationInterface,
                           public CodecSupport::SideFileOwner {
 public:
  /// Without a header it has the defaults and no description.
  explicit SpotGeoCorrelation(SpotHeader const* header);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  bool hasCoordinateSystemDescription() const override;
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;
  void getFileSpecifier(Orvi::FileSpecifier& file) const override;
  void getFilePath(Orvi::FileSpecifier& folder) const override;
  void getFileName(Orvi::StringBuffer& name) const override;
  void getFileExtension(Orvi::StringBuffer& extension) const override;
  void setWriteFileName(Orvi::StringBuffer const& name) override;
  void setWritePath(Orvi::FileSpecifier const& folder) override;
  void readCorrelation() override;
  void writeCorrelation() override;
  void setOrientation(Orvi::Orientation orientation) override;
  void setImageDimensions(int width, int height) override;
  void setImageBitsPerPixel(int bits) override;
  virtual void regenerateFileSpecFromPathAndName();
  virtual void regeneratePathAndNameFromFileSpec();

 private:
  /// Keeps the names of the file and the facts of the image as other side files do.
  struct NamedFile : Orvi::FormatCodecExternalCorrelationBase {
    using FormatCodecExternalCorrelationBase::fileSpecifier_;
  };

  Orvi::StringBuffer coordinateSystem_;
  bool hasCoordinateSystem_ = false;
  NamedFile file_;
};

class SpotSampleFormat
    : public CodecSupport::CodecProperty<SpotSampleFormat,
                                         Orvi::FormatCodecSampleFormatProperty> {
 public:
  /// Of a SpotHeader::DataType.
  explicit SpotSampleFormat(int dataType);

  static SampleFormat transformDataType(int dataType);
};

/// What the codec's own properties are known by.
class DidorezCustomProperty {
 public:
  explicit DidorezCustomProperty(DidorezFormatCodec::DidorezPropertyIdentifier identifier)
      : didorezIdentifier_(identifier) {}
  virtual ~DidorezCustomProperty() = default;

  DidorezFormatCodec::DidorezPropertyIdentifier didorezIdentifier() const {
    return didorezIdentifier_;
  }

 private:
  DidorezFormatCodec::DidorezPropertyIdentifier didorezIdentifier_;
};

class SpotTableLookup
    : public CodecSupport::CodecProperty<
          SpotTableLookup, Orvi::FormatCodecPropertyInterface, DidorezCustomProperty> {
 public:
  /// Copies 256 bytes.
  explicit SpotTableLookup(unsigned char const* table);

  int numTableEnties() const;
  /// Copies the first `count` entries, or all there are.
  void getLookupTable(int count, unsigned char* table) const;

 private:
  std::array<std::uint8_t, 256> table_;
};

/// Which band a frame shows. Its integer value is -1, and that is all that a clone has.
class SpotPlanarMapping
    : public CodecSupport::CodecProperty<SpotPlanarMapping, Orvi::FormatCodecIntProperty,
                                         DidorezCustomProperty> {
 public:
  enum Plane : std::int32_t { FirstPlane = 0, SecondPlane = 1, ThirdPlane = 2 };

  explicit SpotPlanarMapping(Plane plane);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  Plane getPlane() const { return plane_; }

 private:
  Plane plane_;
};
