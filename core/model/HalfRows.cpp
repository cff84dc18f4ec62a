/*
 * Converts rows between half and 32-bit float. Each public function lets convertMost do as many
 * full groups as fit, eight values on x86-64 or four on AArch64, and finishes the rest one by one
 * from the index it returns. Both paths have to treat values alike, since a row can be split
 * between them.
 */
#include "core/model/HalfRows.h"

#include <algorithm>
#include <cstdint>

#if defined(__x86_64__)
#include <cpuid.h>
#include <immintrin.h>
#elif defined(__aarch64__)
#include <arm_neon.h>
#endif

namespace Orvi {

namespace {

// The largest finite half. Only the way to float is limited to it; a float far beyond it, such as
// 70000, becomes an infinite half.
constexpr float highest = 65504;

// These answer how many they converted: all but a few.

#if defined(__x86_64__)
__attribute__((target("avx,f16c"))) int convertMost(Imath::half const* halves,
                                                    float* floats, int count) {
  int i = 0;
  // Stops before a group would pass the end: of 19 values 16 are done here, and the caller does
  // the last 3.
  for (; i + 8 <= count; i += 8) {
    __m128i const eight = _mm_loadu_si128(reinterpret_cast<__m128i const*>(halves + i));
    // Where one is NaN, these answer the second.
    __m256 const limited = _mm256_min_ps(_mm256_set1_ps(highest), _mm256_cvtph_ps(eight));
    // The value is the second operand in both steps, so a NaN stays one, just as std::clamp leaves
    // it in the loop for single values.
    _mm256_storeu_ps(floats + i, _mm256_max_ps(_mm256_set1_ps(-highest), limited));
  }
  return i;
}

__attribute__((target("avx,f16c"))) int convertMost(float const* floats,
                                                    Imath::half* halves, int count) {
  int i = 0;
  for (; i + 8 <= count; i += 8) {
    __m256 const eight = _mm256_loadu_ps(floats + i);
    _mm_storeu_si128(reinterpret_cast<__m128i*>(halves + i),
                     _mm256_cvtps_ph(eight, _MM_FROUND_TO_NEAREST_INT));
  }
  return i;
}

// Clang's __builtin_cpu_supports doesn't know "f16c".
bool const hasConversions = [] {
  unsigned int a = 0, b = 0, c = 0, d = 0;
  // The AVX and F16C versions of convertMost may run only where both are present. Until this is
  // initialised it is false, so earlier calls take the slower loop.
  return __builtin_cpu_supports("avx") && __get_cpuid(1, &a, &b, &c, &d) &&
         (c & bit_F16C) != 0;
}();
#elif defined(__aarch64__)
int convertMost(Imath::half const* halves, float* floats, int count) {
  int i = 0;
  for (; i + 4 <= count; i += 4) {
    uint16x4_t const four = vld1_u16(reinterpret_cast<std::uint16_t const*>(halves + i));
    float32x4_t const limited =
        vminq_f32(vcvt_f32_f16(vreinterpret_f16_u16(four)), vdupq_n_f32(highest));
    vst1q_f32(floats + i, vmaxq_f32(limited, vdupq_n_f32(-highest)));
  }
  return i;
}

int convertMost(float const* floats, Imath::half* halves, int count) {
  int i = 0;
  for (; i + 4 <= count; i += 4) {
    float16x4_t const four = vcvt_f16_f32(vld1q_f32(floats + i));
    vst1_u16(reinterpret_cast<std::uint16_t*>(halves + i), vreinterpret_u16_f16(four));
  }
  return i;
}

constexpr bool hasConversions = true;
#else
template <typename From, typename To>
int convertMost(From const*, To*, int) {
  // Lets the callers compile on other processors; as hasConversions is false there, the loop for
  // single values does the whole row.
  return 0;
}
constexpr bool hasConversions = false;
#endif

}  // namespace

void halfToFloat(Imath::half const* halves, float* floats, int count) {
  for (int i = hasConversions ? convertMost(halves, floats, count) : 0; i < count; ++i)
    floats[i] = std::clamp(float(halves[i]), -highest, highest);
}

void floatToHalf(float const* floats, Imath::half* halves, int count) {
  for (int i = hasConversions ? convertMost(floats, halves, count) : 0; i < count; ++i)
    halves[i] = floats[i];
}

}  // namespace Orvi
