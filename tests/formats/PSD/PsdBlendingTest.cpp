/*
 * Checks the arithmetic of libPSD on single pixels and tiny planes: blending a layer into a
 * canvas, converting colours to hue, saturation and lightness and back, and packing planes into
 * 32-bit pixels. Blending works in place on the canvas planes, so the tests look at the buffers
 * they passed in.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <vector>

#include "formats/PSD/libPSD/libPSD.h"

namespace {

using namespace tenv::libPSD;
using Pixel = std::array<unsigned char, 4>;
using Bytes = std::vector<unsigned char>;

// Takes the canvas by value and returns it as changed by the blend. The opacity of 7 has to act as
// 1, or the exact results expected below would not come out.
Pixel blended(int mode, Pixel layer, Pixel canvas) {
  unsigned char* planes[] = {&canvas[0], &canvas[1], &canvas[2], &canvas[3]};
  EXPECT_TRUE(PSDBlendLayers(&layer[0], &layer[1], &layer[2], &layer[3], 7,
                             LRect(0, 0, 1, 1), mode, 1, 1, planes[0], planes[1],
                             planes[2], planes[3]));
  return canvas;
}

// The table gives the result for opaque pixels: mode 1 multiplies, 200 * 90 / 255 = 71, and mode 3
// takes the difference, 200 - 90 = 110. Modes 22 and -1 must act like mode 0.
TEST(PsdBlending, EachModeMixesWhereLayerAndCanvasMeet) {
  struct Blend {
    int mode;
    Pixel mixed;
  };
  constexpr Blend blends[] = {
      {0, {200, 40, 130, 255}},   {1, {71, 25, 127, 255}},   {2, {90, 40, 130, 255}},
      {3, {110, 120, 120, 255}},  {4, {148, 150, 126, 255}}, {5, {185, 50, 251, 255}},
      {6, {200, 160, 250, 255}},  {7, {200, 160, 250, 255}}, {8, {219, 175, 253, 255}},
      {9, {44, 0, 246, 255}},     {10, {140, 96, 251, 255}}, {11, {250, 90, 180, 255}},
      {12, {113, 163, 227, 255}}, {13, {7, 106, 233, 255}},  {14, {227, 113, 177, 255}},
      {22, {200, 40, 130, 255}},  {-1, {200, 40, 130, 255}}};
  Pixel const layer{200, 40, 130, 255}, canvas{90, 160, 250, 255}, clear{1, 2, 3, 0};
  auto const softened = [](Pixel pixel) {
    // 51 is a fifth of 255, which makes the expected weights exact.
    pixel[3] = 51;
    return pixel;
  };
  // One part a and four parts b, rounded: 200 over 90 gives (200 + 360 + 2) / 5 = 112.
  auto const fifthOf = [](Pixel a, Pixel const& b) {
    for (int i = 0; i < 4; ++i) a[i] = std::uint8_t((a[i] + 4 * b[i] + 2) / 5);
    return a;
  };
  for (auto const& [mode, mixed] : blends) {
    SCOPED_TRACE(mode);
    EXPECT_EQ(blended(mode, layer, canvas), mixed);
    // A soft layer leaves four fifths of the canvas; under a soft canvas four fifths of the layer
    // stay unmixed. Where one side is clear, the other must come out untouched, whatever colour
    // the clear one holds.
    EXPECT_EQ(blended(mode, softened(layer), canvas), fifthOf(mixed, canvas));
    EXPECT_EQ(blended(mode, layer, softened(canvas)), fifthOf(mixed, layer));
    EXPECT_EQ(blended(mode, clear, canvas), canvas);
    EXPECT_EQ(blended(mode, softened(layer), clear), softened(layer));
  }
}

TEST(PsdBlending, ALayerIsCutToTheCanvasAndLosesAlphaThere) {
  Bytes colour{1, 2, 3, 4, 5, 200, 100, 8, 9, 10, 11, 12}, alpha(12, 255);
  Bytes red(2), green(2), blue(2);
  unsigned char* planes[] = {red.data(), green.data(), blue.data(), nullptr};
  auto const blend = [&](LRect bounds) {
    return PSDBlendLayers(colour.data(), colour.data(), colour.data(), alpha.data(), 0.5,
                          bounds, BlendNormal, 2, 1, planes[0], planes[1], planes[2],
                          planes[3]);
  };
  // The layer is 4 wide and 3 high and starts one pixel outside, so the canvas meets its bytes 5
  // and 6: 200 and 100, halved to 100 and 50. Their alpha is halved in the layer's own plane too.
  EXPECT_TRUE(blend(LRect(-1, -1, 3, 2)));
  // Ends left of the canvas, so it must change nothing, though its width and height don't fit in
  // 32 signed bits.
  EXPECT_TRUE(blend(LRect(INT32_MIN, INT32_MIN, 0, INT32_MAX)));
  EXPECT_EQ(red, (Bytes{100, 50}));
  EXPECT_EQ(alpha, (Bytes{255, 255, 255, 255, 255, 127, 127, 255, 255, 255, 255, 255}));
  EXPECT_EQ(planes[3][1], 255);
  // The null alpha plane was replaced by an allocated one, which the caller has to free.
  std::free(planes[3]);
}

TEST(PsdBlending, ColoursComeBackFromHueSaturationAndLightness) {
  double h, s, l;
  TransformRGBToHSL(255, 0, 0, h, s, l);
  EXPECT_EQ((std::array{h, s, l}), (std::array{1.0, 1.0, 0.5}));
  // Goes through 16 steps of 17 in each colour; i = 291 gives 3 * 17, 2 * 17 and 1 * 17.
  for (int i = 0; i < 4096; ++i) {
    Pixel const colour{std::uint8_t(i % 16 * 17), std::uint8_t(i / 16 % 16 * 17),
                       std::uint8_t(i / 256 * 17)};
    Pixel back{};
    TransformRGBToHSL(colour[0], colour[1], colour[2], h, s, l);
    TransformHSLToRGB(h, s, l, back[0], back[1], back[2]);
    ASSERT_EQ(back, colour);
  }
}

TEST(PsdBlending, PlanesArePackedRedLowest) {
  unsigned char const bytes[] = {0x10, 0x20, 0x30, 0x80};
  unsigned short const words[] = {0x10FF, 0x20FF, 0xFFFF, 0xFFFF};
  unsigned int out[4];
  PSDInterleaveImageData(1, bytes, bytes + 1, bytes + 2, nullptr, out, true);
  PSDInterleaveImageData(1, bytes, bytes + 1, bytes + 2, bytes + 3, out + 1, true);
  PSDInterleaveImageData16(1, words, words + 1, words + 2, words, out + 2, false);
  PSDInterleaveImageData16(1, words, words + 1, words + 2, words + 3, out + 3, true);
  // Without alpha the top byte is FF. The last argument multiplies by alpha: 0x30 * 0x80 / 255
  // gives 0x18. Words keep just their high byte, so 0x10FF becomes 0x10. The u suffix gives all
  // four values one type, as the array's deduction needs.
  EXPECT_EQ(std::to_array(out),
            (std::array{0xFF302010, 0x80181008, 0x10FF2010u, 0xFFFF2010}));
}

}  // namespace
