#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/base/Resample.h"
#include "core/pipeline/ImageFilter.h"
#include "core/transform/Resampler.h"
#include "core/transform/Samples.h"

namespace Orvi {

/// An input row and its share in an output row.
struct WeightedRow {
  float weight;
  unsigned char const* pixels;
  std::int32_t alpha;  // of all pixels, or `unequalAlphas`; 0 where nobody has looked
};

/// Looks for the alpha that all pixels of a row have.
using AlphaOfRow = std::int32_t (*)(unsigned char const* row, int width);

/// The input rows that an output row draws on, on the way down an image. Each is read
/// once.
class RowWindow {
 public:
  /// Reads the first rows. `alphaOfRow` can be null.
  RowWindow(RowProviderInterface* input, int outputHeight,
            std::unique_ptr<Resampler const> kernel, AlphaOfRow alphaOfRow);

  /// Finds out which input rows make up an output row.
  void calculateContributers(int outputRow);
  /// The same, and reads them. Behind each row lies room for another 64 pixels.
  std::span<WeightedRow const> rowsOf(int outputRow);

 private:
  void readRow();

  RowProviderInterface* input_;
  std::unique_ptr<Resampler const> kernel_;
  int inputHeight_;
  double scale_;
  double inverseScale_;
  double halfWidth_;
  AlphaOfRow alphaOfRow_;
  std::vector<DataBuffer> slots_;  // row r is in slot r % slots
  std::vector<std::int32_t> alphas_;
  int rowsRead_ = 0;
  std::vector<Contributer> contributers_;
  int count_ = 0;
  std::vector<WeightedRow> rows_;
};

/// Changes the height of an image. There is a class for each pixel layout; each resamples
/// the channels of a pixel alike and leaves them in their places.
///
/// All take the input over, except when they throw "No valid inputs": then it has no
/// conversion to the class's model and is still the caller's.
class VerticalResampler : public ImageFilter {
 public:
  ~VerticalResampler() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  /// Not with a filter type that the class has no kernel for.
  bool isValid() const override;
  void calculateContributers();

 protected:
  VerticalResampler() = default;
  /// After the input is connected. The output has the input's width and model unless they
  /// are given.
  void start(int height, std::unique_ptr<Resampler const> kernel);
  void start(Size const& size, std::unique_ptr<Resampler const> kernel,
             DataModel const& model);
  virtual void combineRows(std::span<WeightedRow const> rows, unsigned char* out) = 0;
  /// Before `start`, for colours whose alphas can differ.
  void lookAtAlphas(AlphaOfRow alphaOfRow) { alphaOfRow_ = alphaOfRow; }

 private:
  AlphaOfRow alphaOfRow_ = nullptr;
  std::optional<RowWindow> window_;
  int height_ = 0;
  int rowsDone_ = 0;
};

/// 8-bit grey; converts other colours. Takes the flat kernel too, and Mitchell's for any
/// type that doesn't exist.
class GrayYResampler : public VerticalResampler {
 public:
  GrayYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

/// One 16-bit integer sample, signed or not.
class Data16YResampler : public VerticalResampler {
 public:
  Data16YResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;

 private:
  SampleRange range_;
};

/// One half-float sample.
class HalfYResampler : public VerticalResampler {
 public:
  HalfYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

/// One 32-bit integer sample, signed or not.
class Data32YResampler : public VerticalResampler {
 public:
  Data32YResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;

 private:
  SampleRange range_;
};

/// One 32-bit float sample. `noData`, or null, is the value of missing samples, as NaN
/// always is: they don't mix with the others.
class Float32YResampler : public VerticalResampler {
 public:
  Float32YResampler(RowProviderInterface* input, int height, Resample::FilterTypes type,
                    float const* noData);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;

 private:
  float noData_ = std::numeric_limits<float>::quiet_NaN();
};

/// 8-bit RGBA; converts other colours. A colour counts as much as it can be seen.
class RgbYResampler : public VerticalResampler {
 public:
  /// Alpha is resampled either way.
  RgbYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type,
                bool alphaAware);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

/// 16-bit words of 5-bit channels. Not valid, and the input untouched, for anything else.
class Rgb5bYResampler : public VerticalResampler {
 public:
  Rgb5bYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type,
                  bool alphaAware);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

/// RGBA of 32-bit floats; converts other colours.
class RgbFloatYResampler : public VerticalResampler {
 public:
  RgbFloatYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

/// RGBA of half floats; converts other colours.
class RgbHalfYResampler : public VerticalResampler {
 public:
  RgbHalfYResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

/// RGBA of 16-bit unsigned integers; converts other colours. A colour counts as much as
/// it can be seen.
class RgbInt16YResampler : public VerticalResampler {
 public:
  RgbInt16YResampler(RowProviderInterface* input, int height, Resample::FilterTypes type);

 protected:
  void combineRows(std::span<WeightedRow const> rows, unsigned char* out) override;
};

}  // namespace Orvi
