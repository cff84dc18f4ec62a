#pragma once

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
#include "core/transform/XResampler.h"

namespace Orvi {

/// Changes the width of rows. There is a class for each pixel layout; each resamples the
/// channels of a pixel alike and leaves them in their places.
///
/// All take the input over, except when they throw "No valid inputs": then it has no
/// conversion to the class's model and is still the caller's.
class HorizontalResampler : public ImageFilter, public XResampler {
 public:
  ~HorizontalResampler() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  /// Not with a filter type that the class has no kernel for.
  bool isValid() const override;
  void skipNextRow(DataBuffer& row) override;

 protected:
  HorizontalResampler() = default;
  /// After the input is connected. The output has the input's model unless one is given.
  void start(int width, std::unique_ptr<Resampler const> kernel,
             DataModel const* model = nullptr);
  virtual void resampleRow(unsigned char const* row, unsigned char* out) = 0;
  int inputWidth() const { return input(0)->size().width; }
  /// One for each output column.
  std::span<ContributerList const> columns() const { return table_->columns(); }

 private:
  DataBuffer inputRow_;
  int rowsRemaining_ = 0;
  std::optional<ContributerTable> table_;
};

/// 8-bit grey; converts other colours.
class GrayXResampler : public HorizontalResampler {
 public:
  GrayXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  std::vector<float> samples_;
};

/// One 16-bit integer sample, signed or not.
class Data16XResampler : public HorizontalResampler {
 public:
  Data16XResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  SampleRange range_;
  std::vector<float> samples_;
};

/// One half-float sample.
class HalfXResampler : public HorizontalResampler {
 public:
  HalfXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  std::vector<float> samples_;
  std::vector<float> sums_;
};

/// One 32-bit integer sample, signed or not.
class Data32XResampler : public HorizontalResampler {
 public:
  Data32XResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  SampleRange range_;
};

/// One 32-bit float sample. `noData`, or null, is the value of missing samples, as NaN
/// always is: they don't mix with the others.
class Float32XResampler : public HorizontalResampler {
 public:
  Float32XResampler(RowProviderInterface* input, int width, Resample::FilterTypes type,
                    float const* noData);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  float noData_ = std::numeric_limits<float>::quiet_NaN();
};

/// 8-bit RGBA; converts other colours. A colour counts as much as it can be seen.
class RgbXResampler : public HorizontalResampler {
 public:
  /// Alpha is resampled either way.
  RgbXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type,
                bool alphaAware);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  std::vector<float> samples_;
};

/// 16-bit words of 5-bit channels; converts other colours. The result is opaque.
class Rgb5bXResampler : public HorizontalResampler {
 public:
  Rgb5bXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type,
                  bool alphaAware);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;
};

/// RGBA of 32-bit floats; converts other colours.
class RgbFloatXResampler : public HorizontalResampler {
 public:
  RgbFloatXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;
};

/// RGBA of half floats; converts other colours.
class RgbHalfXResampler : public HorizontalResampler {
 public:
  RgbHalfXResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  std::vector<float> samples_;
  std::vector<float> sums_;
};

/// RGBA of 16-bit unsigned integers; converts other colours. A colour counts as much as
/// it can be seen.
class RgbInt16XResampler : public HorizontalResampler {
 public:
  RgbInt16XResampler(RowProviderInterface* input, int width, Resample::FilterTypes type);

 protected:
  void resampleRow(unsigned char const* row, unsigned char* out) override;

 private:
  std::vector<float> samples_;
};

}  // namespace Orvi
