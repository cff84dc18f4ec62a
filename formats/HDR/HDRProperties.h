/*
 * Offers the order of a pixel's colours as a property, by handing the codec's two text
 * identifiers, RedFirst and the given value to the shared property base.
 */
#pragma once

#include "core/property/FormatCodecChannelOrderProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/HDR/HDRFormatCodec.h"

class HdrChannelOrderProperty
    : public CodecSupport::CodecProperty<HdrChannelOrderProperty,
                                         Orvi::FormatCodecChannelOrderProperty> {
 public:
  explicit HdrChannelOrderProperty(ChannelOrder value)
      : CodecProperty({.nameText = HDRFormatCodec::ChannelOrderText,
                       .descriptionText = HDRFormatCodec::ChannelOrderDescriptionText},
                      RedFirst, value) {}
};
