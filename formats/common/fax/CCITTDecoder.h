#pragma once

#include "core/codec/DataStreamInterface.h"
#include "formats/common/fax/CCITT.h"

/// Decodes facsimile data to rows of (width + 7) / 8 bytes: the first pixel is the most
/// significant bit, 1 is black. A code that has no meaning is thrown as an ORVIException.
class CCITTDecoder {
 public:
  /// A new decoder, owned by the caller.
  static CCITTDecoder* construct();

  CCITTDecoder() = default;
  virtual ~CCITTDecoder() = default;

  /// `options` is a mask of CCITT::EncodeFlags. A width below 1 makes every row call
  /// answer false.
  virtual void setupDecoder(CCITT::EncodeMethod method, CCITT::FillOrder fillOrder,
                            unsigned int options, int width) = 0;
  /// Decodes a whole block of coded data. Rows that it doesn't hold stay as they are.
  virtual void decodeBlock(unsigned char* input, int inputSize, unsigned char* output,
                           int outputSize) = 0;
  /// Starts on an open stream, which may be read beyond the last row. It stays the
  /// caller's.
  virtual bool decodeByRow(Orvi::DataStreamInterface* stream) = 0;
  /// The next `size` / row bytes rows. False when the data ended before them: a row that
  /// had begun is completed with white, later ones stay as they are.
  virtual bool decodeRow(unsigned char* output, int size) = 0;
};
