/*
 * Implements the properties that carry facts about a texture from a frame that was read to its
 * user, and on to a writer. The cube map and the encoded data share ownership of the filter, so
 * blocks can still be fetched after the reader and its frame are gone. A clone copies the shared
 * pointer and not the blocks.
 */
#include "formats/DDS/DDSProperties.h"

#include <utility>

#include "formats/DDS/DDSFormatCodec.h"

using Orvi::FormatCodecPropertyInterface;

FormatCodecPropertyInterface* DDSImageTypeProperty::clone() const {
  return new DDSImageTypeProperty(*this);
}

DDSCubeMap::DDSCubeMap(std::shared_ptr<DDS::DDSFilter const> filter)
    : filter_(std::move(filter)) {}

FormatCodecPropertyInterface* DDSCubeMap::clone() const { return new DDSCubeMap(*this); }

DDSEncodedDataProperty::DDSEncodedDataProperty(
    std::shared_ptr<DDS::DDSFilter const> filter)
    : filter_(std::move(filter)) {
  // Without a filter the sizes stay 0, and the getters below answer with fallbacks.
  if (filter_) filter_->ImageDimension(width_, height_, depth_);
}

FormatCodecPropertyInterface* DDSEncodedDataProperty::clone() const {
  return new DDSEncodedDataProperty(*this);
}

DDS::ImgFormat DDSEncodedDataProperty::GetCompressionMethod() const {
  // The format of the stored blocks, not that of the decoded pixels.
  return filter_ ? filter_->RawImageFormat() : DDS::UnknownFormat;
}

int DDSEncodedDataProperty::MipLevels() const {
  return filter_ ? filter_->MipLevels() : 1;
}

std::int64_t DDSEncodedDataProperty::GetImageSize(int level) const {
  return filter_ && level >= 0 && level < MipLevels() ? filter_->RawImageSize(level) : 0;
}

unsigned char* DDSEncodedDataProperty::GetEncodedData(int level) const {
  return filter_ ? filter_->RawImageData(level) : nullptr;
}

DDSChannelOrderProperty::DDSChannelOrderProperty(ChannelOrder value)
    : CodecProperty({.nameText = DDSFormatCodec::ChannelOrderText,
                     .descriptionText = DDSFormatCodec::ChannelOrderDescriptionText},
                    RedFirst, value) {}
