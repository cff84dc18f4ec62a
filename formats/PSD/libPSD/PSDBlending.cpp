/*
 * Blends a layer into a canvas of separate 8-bit planes, converts between RGB and HSL, and packs
 * planes into 32-bit pixels. PSDBlendLayers clips the layer to the canvas and hands each shared
 * pixel to blended, which weighs the outcome of mixed by both alphas. That goes sample by sample
 * through mixedSample, or through HSL for the modes from BlendHue to BlendColor. The canvas is
 * input and output at once, so the order of calls is the stacking order, with the lowest layer
 * first.
 */
#include "formats/PSD/libPSD/PSDBlending.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace tenv::libPSD {

namespace {

/// Red, green, blue, alpha.
using Pixel = std::array<unsigned char, 4>;

/// Of shares in 255.
int product(int a, int b) { return (a * b + 127) / 255; }

// `light` picks the branch: it multiplies below 128 and screens from there on. The shift by 7
// stands for doubling and dividing by 256: light 64 and sample 200 give 12800 >> 7 = 100, light
// 192 and sample 55 + 145 = 200 give 255 - (63 * 55 >> 7) = 228.
int lit(int light, int sample) {
  return light >= 128 ? 255 - ((255 - light) * (255 - sample) >> 7) : light * sample >> 7;
}

// Every case has to stay within 0 to 255, since mixed casts the answer to a byte without clamping.
int mixedSample(int mode, int layer, int canvas) {
  switch (mode) {
    case BlendMultiply:
      return product(layer, canvas);
    case BlendDarken:
      return std::min(layer, canvas);
    case BlendDifference:
      return std::abs(layer - canvas);
    case BlendExclusion:
      return layer + canvas - 2 * product(layer, canvas);
    case BlendHardLight:
      return lit(layer, canvas);
    case BlendColorDodge:
    case BlendLighten:
      return std::max(layer, canvas);
    case BlendScreen:
      return layer + canvas - product(layer, canvas);
    case BlendColorBurn:
      // A layer sample of 0 would divide by zero. Small ones overshoot and are cut off at 0: layer
      // 128 on canvas 200 gives 255 - 110 = 145, but layer 10 would give 255 - 1408.
      return layer == 0 ? 0 : std::max(0, 255 - (255 - canvas) * 256 / layer);
    case BlendOverlay:
      // Hard light with the roles swapped: here the canvas chooses between multiplying and
      // screening.
      return lit(canvas, layer);
    default:
      return layer;
  }
}

/// The colour that the mode makes of two opaque ones.
Pixel mixed(int mode, Pixel const& layer, Pixel const& canvas) {
  // Its alpha stays unset here; blended fills it in.
  Pixel result;
  if (mode < BlendHue || mode > BlendColor) {
    for (int i = 0; i < 3; ++i)
      result[i] = static_cast<unsigned char>(mixedSample(mode, layer[i], canvas[i]));
    return result;
  }
  struct {
    double h, s, l;
  } above, below;
  TransformRGBToHSL(layer[0], layer[1], layer[2], above.h, above.s, above.l);
  TransformRGBToHSL(canvas[0], canvas[1], canvas[2], below.h, below.s, below.l);
  TransformHSLToRGB(mode == BlendHue || mode == BlendColor ? above.h : below.h,
                    mode == BlendSaturation || mode == BlendColor ? above.s : below.s,
                    mode == BlendLuminosity ? above.l : below.l, result[0], result[1],
                    result[2]);
  return result;
}

/// Both are mixed where they meet. Elsewhere each keeps its own colour, so that soft
/// edges have no rings.
Pixel blended(int mode, Pixel const& layer, Pixel const& canvas) {
  // Two alphas of 0 would make `all` 0, and the division below would fail.
  if (layer[3] == 0) return canvas;
  if (canvas[3] == 0) return layer;
  Pixel result = mixed(mode, layer, canvas);
  // The weights are in units of 1/65025. Alphas of 128 and 128 give 16384 for the overlap, 16256
  // for each side alone and 48896 in all, which makes the new alpha 192.
  int const both = layer[3] * canvas[3], layerOnly = layer[3] * 255 - both,
            canvasOnly = canvas[3] * 255 - both, all = both + layerOnly + canvasOnly;
  for (int i = 0; i < 3; ++i)
    result[i] = static_cast<unsigned char>(
        (result[i] * both + layer[i] * layerOnly + canvas[i] * canvasOnly + all / 2) /
        all);
  result[3] = static_cast<unsigned char>((all + 127) / 255);
  return result;
}

// Rounds to the nearest byte, so 0.5 becomes 128. Values above 1 are cut off, and NaN fails the
// comparison and gives 0.
unsigned char toByte(double value) {
  return value > 0 ? static_cast<unsigned char>(std::min(value, 1.0) * 255 + 0.5) : 0;
}

template <typename Sample>
int interleave(int count, Sample const* red, Sample const* green, Sample const* blue,
               Sample const* alpha, unsigned int* out, bool premultiply) {
  constexpr int bits = 8 * sizeof(Sample);
  for (int i = 0; i < count; ++i) {
    // The sample is unsigned because the product of two 16-bit values can exceed an int but still
    // fits 32 bits. The shift leaves the top byte of the product: with 8 bits, alpha 128 and
    // sample 200 give 25600 >> 8 = 100.
    auto const byteOf = [&](unsigned int sample) {
      return alpha && premultiply ? alpha[i] * sample >> (2 * bits - 8)
                                  : sample >> (bits - 8);
    };
    unsigned int const top = alpha ? alpha[i] >> (bits - 8) : 255;
    out[i] = top << 24 | byteOf(blue[i]) << 16 | byteOf(green[i]) << 8 | byteOf(red[i]);
  }
  return count;
}

}  // namespace

bool PSDBlendLayers(unsigned char* red, unsigned char* green, unsigned char* blue,
                    unsigned char* alpha, float opacity, LRect bounds, int blendMode,
                    unsigned int canvasWidth, unsigned int canvasHeight,
                    unsigned char*& canvasRed, unsigned char*& canvasGreen,
                    unsigned char*& canvasBlue, unsigned char*& canvasAlpha) {
  if (!canvasAlpha) {
    std::size_t const bytes = std::size_t{canvasWidth} * canvasHeight;
    // At least one byte is asked for, so that null means failure even for an empty canvas.
    canvasAlpha =
        static_cast<unsigned char*>(std::malloc(std::max<std::size_t>(bytes, 1)));
    if (!canvasAlpha) return false;
    std::memset(canvasAlpha, 255, bytes);
  }
  opacity = opacity > 0 ? std::min(opacity, 1.0f) : 0;
  std::array const canvas{canvasRed, canvasGreen, canvasBlue, canvasAlpha};
  // In 64 bits a negative edge stays negative beside the unsigned canvas size, and the loops don't
  // run.
  std::int64_t const right = std::min<std::int64_t>(bounds.right, canvasWidth);
  std::int64_t const bottom = std::min<std::int64_t>(bounds.bottom, canvasHeight);
  for (std::int64_t y = std::max(bounds.top, 0); y < bottom; ++y)
    for (std::int64_t x = std::max(bounds.left, 0); x < right; ++x) {
      // The index counts from the layer's own corner: with a left edge of -10, canvas column 0
      // reads layer column 10.
      std::int64_t const from = (y - bounds.top) * bounds.width() + (x - bounds.left);
      std::int64_t const to = y * canvasWidth + x;
      // The layer's plane itself changes, so blending the same planes again applies the opacity
      // twice.
      alpha[from] = static_cast<unsigned char>(alpha[from] * opacity);
      Pixel const result =
          blended(blendMode, {red[from], green[from], blue[from], alpha[from]},
                  {canvas[0][to], canvas[1][to], canvas[2][to], canvas[3][to]});
      for (int i = 0; i < 4; ++i) canvas[i][to] = result[i];
    }
  return true;
}

void TransformRGBToHSL(unsigned int r, unsigned int g, unsigned int b, double& h,
                       double& s, double& l) {
  double const red = r / 255.0, green = g / 255.0, blue = b / 255.0;
  auto const [least, most] = std::minmax({red, green, blue});
  h = s = 0;
  l = (most + least) / 2;
  // Grey has no range to divide by; its hue and saturation stay 0.
  if (most == least) return;
  double const range = most - least;
  s = l <= 0.5 ? range / (most + least) : range / (2 - most - least);
  double const lessRed = (most - red) / range, lessGreen = (most - green) / range,
               lessBlue = (most - blue) / range;
  // The hue is found in sixths of the circle, from the largest and smallest channel. Pure red
  // takes the first branch and gets 5 + 1 = 6, thus a hue of 1 and not 0.
  if (red == most)
    h = green == least ? 5 + lessBlue : 1 - lessGreen;
  else if (green == most)
    h = blue == least ? 1 + lessRed : 3 - lessBlue;
  else
    h = red == least ? 3 + lessGreen : 5 - lessRed;
  h /= 6;
}

void TransformHSLToRGB(double h, double s, double l, unsigned char& r, unsigned char& g,
                       unsigned char& b) {
  if (s == 0) {
    r = g = b = toByte(l);
    return;
  }
  double const most = l <= 0.5 ? l * (1 + s) : l + s - l * s;
  double const least = 2 * l - most;
  double const sixth = std::trunc(h * 6);
  double const change = (most - least) * (h * 6 - sixth);
  double const rising = least + change, falling = most - change;
  double const colours[6][3] = {{most, rising, least}, {falling, most, least},
                                {least, most, rising}, {least, falling, most},
                                {rising, least, most}, {most, least, falling}};
  // A hue of 1 makes `sixth` 6, which uses row 0 with a change of 0 and so gives pure red again.
  auto const& colour = colours[sixth > 0 && sixth < 6 ? static_cast<int>(sixth) : 0];
  r = toByte(colour[0]);
  g = toByte(colour[1]);
  b = toByte(colour[2]);
}

int PSDInterleaveImageData(int count, unsigned char const* red,
                           unsigned char const* green, unsigned char const* blue,
                           unsigned char const* alpha, unsigned int* out,
                           bool premultiply) {
  return interleave(count, red, green, blue, alpha, out, premultiply);
}

int PSDInterleaveImageData16(int count, unsigned short const* red,
                             unsigned short const* green, unsigned short const* blue,
                             unsigned short const* alpha, unsigned int* out,
                             bool premultiply) {
  return interleave(count, red, green, blue, alpha, out, premultiply);
}

}  // namespace tenv::libPSD
