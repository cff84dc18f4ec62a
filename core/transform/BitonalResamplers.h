#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/transform/HorizontalResamplers.h"
#include "core/transform/VerticalResamplers.h"

namespace Orvi {

/// What mixtures of bits look like: 8-bit grey, or RGBA where a bit has another colour or
/// can be seen through.
std::unique_ptr<RgbModel const> mixtureOf(BitonalModel const& bitonal);

/// What bits become when they are resampled. The ink is summed up, so that thin lines
/// survive, and a pixel is the mixture of both colours by its share.
class BitonalShades {
 public:
  explicit BitonalShades(BitonalModel const& bitonal);

  RgbModel const& model() const { return *model_; }
  /// Pixels that have so many of 255 parts of the ink.
  void draw(std::span<unsigned char const> shares, unsigned char* out) const;
  /// The 64 pixels from `word` on, the first highest; a bit is set where there is ink.
  std::uint64_t summedBits(unsigned char const* row, int word) const;
  /// Changes bitonal pixels only.
  void convertColor(ImagePixel& color) const;

 private:
  std::unique_ptr<RgbModel const> model_;
  std::array<RgbColor, 2> colors_;
  std::array<std::uint32_t, 256> shades_;  // RGBA, or the grey
  std::uint64_t complement_;
};

/// The horizontal pass over rows that are mostly empty.
class BitonalColumns {
 public:
  explicit BitonalColumns(std::span<ContributerList const> columns);

  /// `filled` tells for every 64 samples whether any of them isn't 0. `Sum` is the
  /// precision.
  template <typename Sum>
  void resample(std::vector<float> const& samples, std::vector<char> const& filled,
                std::vector<unsigned char>& shares) const;

 private:
  struct Range {
    int first, last;
  };

  std::span<ContributerList const> columns_;
  std::vector<Range> ranges_;  // of each column, in blocks of 64 samples
};

// All three make other colours bitonal first. Any filter type but those from Triangle to
// Mitchell gives the flat kernel.

/// Changes both dimensions.
class BitonalResampler : public VerticalResampler {
 public:
  BitonalResampler(RowProviderInterface* input, Size size, Resample::FilterTypes type);

  void convertColor(ImagePixel& color) const override;

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;

 private:
  std::optional<BitonalShades> shades_;
  std::vector<unsigned char> shares_;  // of an output row
  std::optional<ContributerTable> table_;
  std::optional<BitonalColumns> columns_;
  std::vector<double> sums_;
  std::vector<float> samples_;
  std::vector<char> filled_;
};

class BitonalXResampler : public HorizontalResampler {
 public:
  BitonalXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

  void convertColor(ImagePixel& color) const override;

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  std::optional<BitonalShades> shades_;
  std::vector<unsigned char> shares_;  // of an output row
  std::optional<BitonalColumns> columns_;
  std::vector<float> samples_;
  std::vector<char> filled_;
};

class BitonalYResampler : public VerticalResampler {
 public:
  BitonalYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

  void convertColor(ImagePixel& color) const override;

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;

 private:
  std::optional<BitonalShades> shades_;
  std::vector<unsigned char> shares_;  // of an output row
  std::vector<float> sums_;
};

}  // namespace Orvi
