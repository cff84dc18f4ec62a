#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/transform/HorizontalResamplers.h"
#include "core/transform/VerticalResamplers.h"

namespace Orvi {

/// What bits become when they are resampled to 8-bit grey. The darker colour is summed
/// up, so that thin lines survive; the set bits where the model doesn't say which that
/// is.
class BitonalGrays {
 public:
  explicit BitonalGrays(BitonalModel const& bitonal);

  RgbGrayModel const& model() const { return model_; }
  /// The grey of a pixel that has `share` of 255 parts of the summed colour.
  unsigned char operator[](int share) const { return grays_[share]; }
  /// The 64 pixels from `word` on, the first highest; a bit is set where it is summed.
  std::uint64_t summedBits(unsigned char const* row, int word) const;
  /// Changes bitonal pixels only.
  void convertColor(ImagePixel& color) const;

 private:
  RgbGrayModel model_;
  std::array<unsigned char, 2> bitGrays_;
  std::array<unsigned char, 256> grays_;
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
                BitonalGrays const& grays, unsigned char* out) const;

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
  std::optional<BitonalGrays> grays_;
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
  std::optional<BitonalGrays> grays_;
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
  std::optional<BitonalGrays> grays_;
  std::vector<float> sums_;
};

}  // namespace Orvi
