#pragma once

#include <cstdint>
#include <memory>

#include "core/property/FormatCodecChannelOrderProperty.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/CodecProperty.h"
#include "formats/DDS/DDSFilter/DDSFilter.h"

class DDSFormatCodecPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// What tells the properties of textures apart: they have neither identifier nor name.
class DDSCustomProperties {
 public:
  enum CustomId : std::int32_t { ImageTypeId = 0, CubeMapId = 1, EncodedDataId = 3 };

  virtual int GetCustomId() const = 0;

 protected:
  ~DDSCustomProperties() = default;
};

class DDSImageTypeProperty : public Orvi::FormatCodecPropertyInterface,
                             public DDSCustomProperties {
 public:
  using DDSImageType = DDS::MapType;

  explicit DDSImageTypeProperty(DDSImageType type) : type_(type) {}

  FormatCodecPropertyInterface* clone() const override;
  int GetCustomId() const override { return ImageTypeId; }
  DDSImageType GetImageType() const { return type_; }

 private:
  DDSImageType type_;
};

/// Marks a cube map. It keeps its file open, as the next class does.
class DDSCubeMap : public Orvi::FormatCodecPropertyInterface, public DDSCustomProperties {
 public:
  explicit DDSCubeMap(std::shared_ptr<DDS::DDSFilter const> filter);

  FormatCodecPropertyInterface* clone() const override;
  int GetCustomId() const override { return CubeMapId; }
  DDS::DDSFilter const* filter() const { return filter_.get(); }

 private:
  std::shared_ptr<DDS::DDSFilter const> filter_;
};

/// The blocks of a compressed texture. Given to a frame of plain data, they are written
/// as they are.
class DDSEncodedDataProperty : public Orvi::FormatCodecPropertyInterface,
                               public DDSCustomProperties {
 public:
  explicit DDSEncodedDataProperty(std::shared_ptr<DDS::DDSFilter const> filter);

  FormatCodecPropertyInterface* clone() const override;
  int GetCustomId() const override { return EncodedDataId; }
  DDS::DDSFilter const* filter() const { return filter_.get(); }

  /// Of level 0.
  int Width() const { return width_; }
  int Height() const { return height_; }
  int Depth() const { return depth_; }
  DDS::ImgFormat GetCompressionMethod() const;
  int MipLevels() const;
  /// Bytes of one surface; 0 for a level that doesn't exist.
  std::int64_t GetImageSize(int level) const;
  /// All surfaces of the level, for the caller to delete[]; null when they can't be read.
  unsigned char* GetEncodedData(int level) const;

 private:
  std::shared_ptr<DDS::DDSFilter const> filter_;
  int width_ = 0, height_ = 0, depth_ = 0;
};

class DDSChannelOrderProperty
    : public CodecSupport::CodecProperty<DDSChannelOrderProperty,
                                         Orvi::FormatCodecChannelOrderProperty> {
 public:
  explicit DDSChannelOrderProperty(ChannelOrder value);
};
