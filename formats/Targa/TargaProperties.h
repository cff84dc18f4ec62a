/*
 * Gives reading and writing one way to announce alpha: a frame appends a TargaTransparency to a
 * TargaPropertySetIterator when 32 bits of its pixels are in use.
 */
#pragma once

#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecTransparency.h"
#include "formats/common/CodecProperty.h"
#include "formats/Targa/TargaFormatCodec.h"

class TargaPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// Says that a frame has alpha, or is to be written with it.
class TargaTransparency
    : public CodecSupport::CodecProperty<TargaTransparency,
                                         Orvi::FormatCodecTransparency> {
 public:
  // The model is fixed to AlphaChannel, the only one that TargaWriteFileFrame::setProperty()
  // accepts.
  TargaTransparency()
      : CodecProperty({.nameText = TargaFormatCodec::TransparencyText,
                       .descriptionText = TargaFormatCodec::TransparencyDescriptionText,
                       .usage = InformationUsage,
                       .isContextSensitive = true},
                      AlphaChannel) {}
};
