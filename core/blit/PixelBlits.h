#pragma once

extern "C" {

/// For hosts that look here before they use such instructions: 0 present, 1 absent, 2 not
/// yet known. The processor is never asked: from the first session on they are absent.
extern int gMMXState;
extern int gSSEState;
extern int gSSE2State;

/// Called when a session is made.
void pixelBlitsInitialize();

// Counts are pixels; nothing happens for a count below 1.

void pixelCopy1(unsigned char* dst, unsigned char const* src, int count);
void pixelCopy8(void* dst, void const* src, int count);
void pixelCopy16(void* dst, void const* src, int count);
void pixelCopy32(void* dst, void const* src, int count);
void pixelCopy64(void* dst, void const* src, int count);
void pixelCopy128(void* dst, void const* src, int count);

void pixelDraw1(void* dst, int value, int count);
void pixelDraw8(void* dst, unsigned value, int count);
void pixelDraw16(void* dst, unsigned value, int count);
void pixelDraw32(void* dst, unsigned value, int count);
void pixelDraw64(void* dst, unsigned long long value, int count);
void pixelDraw128(void* dst, unsigned long long low, unsigned long long high, int count);

void memoryCopy(void* dst, void const* src, int bytes);
}
