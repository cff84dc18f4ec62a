#pragma once

/// Runs of single bits; the first pixel of a byte is its most significant bit.
/// Bits outside a written run keep their values.
namespace OneBit {

/// Length of the run of equal bits at `p` and `bit` (0 to 7), at most `limit`. Both move
/// behind it.
int getRun(unsigned char const*& p, int& bit, int& value, int limit);

/// Sets (`value` not 0) or clears `count` bits.
void putRun(void* dst, int value, int bit, int count);

void copyRun(void const* src, int srcBit, void* dst, int dstBit, int count);

/// Sets what is set in the source, and clears nothing.
void transparentCopyRun(void const* src, int srcBit, void* dst, int dstBit, int count);

void copy(unsigned char* dst, int dstBit, unsigned char const* src, int srcBit,
          int count);

/// Copies in reverse order.
void mirror(void const* src, int srcBit, void* dst, int dstBit, int count);

/// Sets in reverse order what is set in the source, and clears nothing.
void transparentMirror(void const* src, int srcBit, void* dst, int dstBit, int count);

}  // namespace OneBit
