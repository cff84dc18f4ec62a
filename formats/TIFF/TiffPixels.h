#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/TIFF/TiffLayout.h"

/// Turns the samples that a directory stores into the pixels that its frame delivers.
class TiffPixels {
 public:
  /// A stored line of each plane.
  using Lines = std::span<std::uint8_t const* const>;

  /// `sample` is the one to deliver of a grey directory that has several.
  TiffPixels(TiffLayout const& layout, int sample);

  /// The planes that are needed; 0 alone when samples are stored pixel by pixel.
  std::span<int const> planes() const { return planes_; }
  /// From a pixel to the next in a plane.
  int pixelBits() const { return stride_ * bitsPerSample_; }
  /// Whether stored lines are delivered rows already.
  bool areStoredSo() const { return areStoredSo_; }

  /// Pixels from `first` on become those from `at` on of `row`. Bits of the row besides
  /// them stay as they are.
  void deliver(Lines lines, std::int64_t first, std::int64_t count, std::uint8_t* row,
               std::int64_t at) const;

 private:
  static constexpr int maxChannels = 5;  // four inks and an alpha

  void deliverBits(std::uint8_t const* line, std::int64_t first, std::int64_t count,
                   std::uint8_t* row, std::int64_t at) const;
  template <typename Sample>
  void deliverGray(Sample const* samples, std::int64_t count, Sample* row) const;
  template <typename Sample>
  void deliverColors(std::array<Sample const*, maxChannels> const& channels,
                     std::int64_t count, Sample* row) const;
  template <typename Sample>
  void deliverSamples(Lines lines, std::int64_t first, std::int64_t count,
                      std::uint8_t* row) const;
  void unpackAndDeliver(Lines lines, std::int64_t first, std::int64_t count,
                        std::uint8_t* row) const;

  int bitsPerSample_;
  Orvi::DataModelAttributes::BitsPerPixel bits_;
  int stride_;  // samples from a pixel to the next in a plane
  std::vector<int> planes_;
  std::array<int, maxChannels> places_{};  // of the wanted samples in a pixel
  int numColors_ = 1;
  bool hasAlpha_ = false;
  bool isAlphaAssociated_ = false;
  bool isFloat_;
  int invertedFrom_ = 0;  // the value that becomes black; 0 when nothing is inverted
  int scaledFrom_ = 0;    // the largest value of samples that are scaled to all 16 bits
  std::array<std::uint8_t, 128> widened_{};  // what samples below 8 bits become
  bool areStoredSo_ = false;
};
