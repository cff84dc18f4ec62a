#pragma once

#include "core/property/FormatCodecPropertySetIterator.h"

struct tiff;
struct TiffLayout;

class TiffFormatCodecPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  using FormatCodecPropertySetIterator::FormatCodecPropertySetIterator;
};

/// What the file's current directory tells about its frame or, `forWriting`, what can be
/// set on a frame to be written, each as it was set or with its default. LZW is offered
/// as a compression only when it is allowed. The caller owns the list.
TiffFormatCodecPropertySetIterator* createTiffIterator(tiff* file, bool lzwAllowed,
                                                       bool forWriting);
/// The same for a directory whose layout was read.
TiffFormatCodecPropertySetIterator* createTiffIterator(tiff* file,
                                                       TiffLayout const& layout,
                                                       bool lzwAllowed, bool forWriting);
