#include "core/model/HalfRows.h"

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace Orvi {

namespace {

#if defined(__x86_64__)
// These answer how many they converted, a multiple of 8.

__attribute__((target("avx,f16c"))) int convertEights(Imath::half const* halves,
                                                      float* floats, int count) {
  int i = 0;
  for (; i + 8 <= count; i += 8) {
    __m128i const eight = _mm_loadu_si128(reinterpret_cast<__m128i const*>(halves + i));
    _mm256_storeu_ps(floats + i, _mm256_cvtph_ps(eight));
  }
  return i;
}

__attribute__((target("avx,f16c"))) int convertEights(float const* floats,
                                                      Imath::half* halves, int count) {
  int i = 0;
  for (; i + 8 <= count; i += 8) {
    __m256 const eight = _mm256_loadu_ps(floats + i);
    _mm_storeu_si128(reinterpret_cast<__m128i*>(halves + i),
                     _mm256_cvtps_ph(eight, _MM_FROUND_TO_NEAREST_INT));
  }
  return i;
}

bool const hasConversions =
    __builtin_cpu_supports("avx") && __builtin_cpu_supports("f16c");
#else
template <typename From, typename To>
int convertEights(From const*, To*, int) {
  return 0;
}
constexpr bool hasConversions = false;
#endif

}  // namespace

void halfToFloat(Imath::half const* halves, float* floats, int count) {
  for (int i = hasConversions ? convertEights(halves, floats, count) : 0; i < count; ++i)
    floats[i] = halves[i];
}

void floatToHalf(float const* floats, Imath::half* halves, int count) {
  for (int i = hasConversions ? convertEights(floats, halves, count) : 0; i < count; ++i)
    halves[i] = floats[i];
}

}  // namespace Orvi
