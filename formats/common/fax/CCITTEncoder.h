#pragma once

#include "formats/common/fax/CCITT.h"

/// Codes rows of (width + 7) / 8 bytes, 1 being black, into a buffer of the caller. After
/// a call that answers false, because the buffer was too small, the coding must start
/// again.
class CCITTEncoder {
 public:
  /// A new encoder, owned by the caller.
  static CCITTEncoder* construct();

  CCITTEncoder() = default;
  virtual ~CCITTEncoder() = default;

  virtual void setupEncoder(CCITT::EncodeMethod method, CCITT::FillOrder fillOrder,
                            CCITT::EncodeFlags flags, int width) = 0;
  /// Codes a whole image. `produced` is the number of bytes stored.
  virtual bool encodeBlock(unsigned char* rows, int size, unsigned char* output,
                           int capacity, int& produced) = 0;
  /// Starts a coding row by row.
  virtual void encodeByRow(unsigned char* output, int capacity) = 0;
  /// Goes on at the start of the buffer, whose bytes the caller has taken.
  virtual void resetOutputPointer() = 0;
  /// `produced` is the number of whole bytes that this call stored.
  virtual bool encodeRow(unsigned char* rows, int size, int& produced) = 0;
  virtual void endEncodingRows(int& produced) = 0;
};
