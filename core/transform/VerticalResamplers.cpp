/*
 * Changes the height of an image by making each output row a weighted sum of input rows.
 * `RowWindow` works out which input rows count and how much, and holds the latest ones in a ring
 * of buffers. `VerticalResampler` asks it for the rows of the next output row and passes them to
 * `combineRows`, which each pixel layout implements with the templates below. A constructor
 * connects its input first, then asks for alphas if it needs them, and calls `start` last, as that
 * already reads rows. Output rows have to be made from top to bottom, since the ring overwrites
 * old rows.
 */
#include "core/transform/VerticalResamplers.h"

#include <Imath/half.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <utility>

#include "core/model/ColorTable.h"
#include "core/model/HalfRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/transform/MissingData.h"
#include "core/transform/ResampleKernels.h"
#include "core/transform/RoomBehindRow.h"
#include "core/transform/VisibleColors.h"

namespace Orvi {

namespace {

using Imath::half;

/// So many samples are summed side by side. Rows have room for a whole block at the end.
constexpr int blockSize = 64;
// In bytes: 64 pixels of the widest layout here, four 32-bit floats or 16 bytes each.
constexpr int roomBehindRow = blockSize * 16;

// Adds to the sums of a block, each product rounded to a float.

template <typename Sum, typename Sample>
void addWeighted(Sum* sums, Sample const* samples, float weight) {
  // Going through float costs large integers their last digits: 16777217 counts as 16777216.
  for (int i = 0; i < blockSize; ++i) sums[i] += Sum(float(samples[i]) * weight);
}

// Preferred to the template for halves, and converts a whole block in one call. The call at the
// end goes to the template, as its samples are floats by then.
void addWeighted(float* sums, half const* halves, float weight) {
  float samples[blockSize];
  halfToFloat(halves, samples, blockSize);
  addWeighted(sums, samples, weight);
}

/// `finish` makes the results of a block from its sums.
template <typename Sample, typename Sum, typename Finish>
void combineBlocks(std::span<WeightedRow const> rows, std::int64_t numSamples, Sum start,
                   unsigned char* out, Finish finish) {
  // Each block is summed in full, even the last. With 150 samples the blocks start at 0, 64 and
  // 128; the third sums 64 samples, 42 of them from the room behind the row, and copies out 22.
  // The output needs no such room, because the results pass through a local array.
  for (std::int64_t first = 0; first < numSamples; first += blockSize) {
    Sum sums[blockSize];
    for (Sum& sum : sums) sum = start;
    for (WeightedRow const& row : rows)
      addWeighted(sums, reinterpret_cast<Sample const*>(row.pixels) + first, row.weight);
    Sample results[blockSize];
    finish(sums, results);
    std::memcpy(out + first * sizeof(Sample), results,
                std::min<std::int64_t>(blockSize, numSamples - first) * sizeof(Sample));
  }
}

/// `finish` makes a result of a sum.
template <typename Sample, typename Sum, typename Finish>
void combineSamples(std::span<WeightedRow const> rows, std::int64_t numSamples, Sum start,
                    unsigned char* out, Finish finish) {
  // The type of `start` is also that of the sums: 0.5 makes them doubles, 0.5f floats.
  combineBlocks<Sample>(rows, numSamples, start, out, [&](Sum* sums, Sample* results) {
    for (int i = 0; i < blockSize; ++i) results[i] = Sample(finish(sums[i]));
  });
}

// Gives `alphaOfAll` the signature of `AlphaOfRow`, so that it can be handed to `lookAtAlphas`.
template <typename Sample>
std::int32_t alphaOfRow(unsigned char const* row, int width) {
  return alphaOfAll(reinterpret_cast<Sample const*>(row), width);
}

/// RGBA pixels of whole numbers. Sums are cut off, after `start` was added.
template <typename Sample, typename Sum, typename Finish>
void combineColors(std::span<WeightedRow const> rows, int width, Sum start,
                   unsigned char* out, Finish finish) {
  // Where all pixels share one alpha, weighting by it changes nothing, and the faster plain sums
  // will do. Rows that nobody has looked at carry 0 and pass as well. A row of unequal alphas
  // fails even when compared with itself.
  auto const isAsFirst = [&](WeightedRow const& row) {
    return row.alpha == rows[0].alpha && row.alpha != unequalAlphas;
  };
  if (std::all_of(rows.begin(), rows.end(), isAsFirst))
    return combineSamples<Sample>(rows, std::int64_t(4) * width, start, out, finish);
  auto* result = reinterpret_cast<Sample*>(out);
  // Wider than int, so that `4 * x` can't overflow in wide rows.
  for (std::ptrdiff_t x = 0; x < width; ++x) {
    VisibleSum sum;
    for (WeightedRow const& row : rows)
      sum.add(channelsAt(reinterpret_cast<Sample const*>(row.pixels) + 4 * x),
              row.weight);
    // `start` is added after mixing, so that cutting off the fraction rounds: 12.25 becomes 12.75
    // and then 12, while 12.5 becomes 13.
    Channels const pixel = sum.mixed(float(1 - start)) + float(start);
    for (int channel = 0; channel < 4; ++channel)
      *result++ = Sample(finish(pixel[channel]));
  }
}

/// Integers of the size of `Signed`.
template <typename Signed>
void combineIntegers(std::span<WeightedRow const> rows, int width,
                     SampleRange const& range, unsigned char* out) {
  // The argument's value is ignored; it just names the type, so that one body serves signed and
  // unsigned samples.
  auto const combine = [&]<typename Sample>(Sample) {
    combineSamples<Sample>(rows, width, range.start(), out,
                           [&](float sum) { return sampleOf<Sample>(sum, range); });
  };
  // The same bytes mean different numbers: 16 set bits are -1 if signed, 65535 if not.
  if (range.isSigned)
    combine(Signed());
  else
    combine(std::make_unsigned_t<Signed>());
}

}  // namespace

// Needs a kernel, not null. The members are initialised in the order of their declaration, and
// each of the later ones builds on those before it.
RowWindow::RowWindow(RowProviderInterface* input, int outputHeight,
                     std::unique_ptr<Resampler const> kernel, AlphaOfRow alphaOfRow)
    : input_(input),
      kernel_(std::move(kernel)),
      inputHeight_(input->size().height),
      scale_(double(outputHeight) / inputHeight_),
      inverseScale_(1 / scale_),
      halfWidth_(std::min(kernel_->width(), double(inputHeight_))),
      alphaOfRow_(alphaOfRow) {
  // When shrinking, the kernel is stretched to cover all the input rows that fall together. From
  // 1000 rows to 250 the scale is 0.25, and a width of 2 becomes 8.
  if (scale_ < 1) halfWidth_ /= scale_;
  // Room for the rows on both sides, the middle one and some rounding: a half width of 8 gives 2 *
  // 9 + 1 = 19. The ring needs no more slots than the input has rows, which also keeps the loop
  // below from reading past its end.
  std::int64_t const most = 2 * std::int64_t(halfWidth_ + 1) + 1;
  contributers_.resize(most);
  slots_.resize(std::min<std::int64_t>(most, inputHeight_));
  alphas_.resize(slots_.size());
  for (DataBuffer& slot : slots_) {
    slot.setSize(bytesWithRoom(*input, roomBehindRow));
    // Block sums run into the room behind the row, so it has to hold defined values.
    std::memset(slot.dataPtr(), 0, slot.numBytes());
    // One row is read for each slot, so row r lands in the slot that was just prepared.
    readRow();
  }
}

// Overwrites the oldest row. With 19 slots, row 20 goes to slot 1, where row 1 was. The alpha is
// stored under the same index, so the two stay in step.
void RowWindow::readRow() {
  std::size_t const slot = rowsRead_++ % slots_.size();
  input_->getNextRow(slots_[slot]);
  if (alphaOfRow_)
    alphas_[slot] = alphaOfRow_(slots_[slot].dataPtr(), input_->size().width);
}

// Reads no input. Just the first `count_` entries of `contributers_` hold for this output row; the
// rest are left over.
void RowWindow::calculateContributers(int outputRow) {
  YResampleContributers(kernel_.get(), inputHeight_, outputRow, inverseScale_, scale_,
                        halfWidth_, contributers_.data(), count_);
  balance(*kernel_, {contributers_.data(), std::size_t(count_)});
}

// The span and the pixels it points to last until the next call, which refills `rows_` and may
// overwrite slots.
std::span<WeightedRow const> RowWindow::rowsOf(int outputRow) {
  calculateContributers(outputRow);
  rows_.clear();
  std::span const contributers(contributers_.data(), count_);
  // Row p is in the ring once `rowsRead_` is p + 1. All reading is done before slots are looked
  // up, so that the alphas copied below belong to the rows now in them.
  for (Contributer const& from : contributers)
    while (rowsRead_ <= from.pixel) readRow();
  for (Contributer const& from : contributers) {
    std::size_t const slot = from.pixel % slots_.size();
    rows_.push_back({from.weight, slots_[slot].dataPtr(), alphas_[slot]});
  }
  return rows_;
}

VerticalResampler::~VerticalResampler() = default;

void VerticalResampler::start(int height, std::unique_ptr<Resampler const> kernel) {
  start(Size(input(0)->size().width, height), std::move(kernel), *input(0)->dataModel());
}

// Without a kernel or a valid input there is no window, and `isValid` says so. `alphaOfRow_` has
// to be set by now, because the window looks at its first rows while it is being built.
void VerticalResampler::start(Size const& size, std::unique_ptr<Resampler const> kernel,
                              DataModel const& model) {
  init(size, model);
  height_ = size.height;
  // Rows are read at once, which an input that isn't valid can't take.
  if (kernel && input(0)->isValid())
    window_.emplace(input(0), height_, std::move(kernel), alphaOfRow_);
}

void VerticalResampler::getNextRow(DataBuffer& row) {
  // Everything below needs the window.
  if (!window_) refuseRows();
  clearPadding(row);
  combineRows(window_->rowsOf(rowsDone_), row.dataPtr());
  ++rowsDone_;
}

// Stays 0 if `start` was never called, as `height_` is 0 until then.
int VerticalResampler::rowsRemaining() { return height_ - rowsDone_; }

bool VerticalResampler::isValid() const { return window_ && ImageFilter::isValid(); }

// Works on the row that comes next without moving on. `getNextRow` does the same again, so the
// output doesn't depend on this call.
void VerticalResampler::calculateContributers() {
  if (window_) window_->calculateContributers(rowsDone_);
}

GrayYResampler::GrayYResampler(RowProviderInterface* input, int height,
                               Resample::FilterTypes type) {
  connectInput(input, RgbGrayModel());
  // With the two replacements below there is a kernel for whatever type is passed.
  auto kernel = newResampleKernel(type, 1e-4);
  if (type == Resample::Flat)
    kernel = std::make_unique<FlatResampler>(1e-8);
  else if (!kernel)
    kernel = std::make_unique<MitchellResampler>(1e-4);
  start(height, std::move(kernel));
}

void GrayYResampler::combineRows(std::span<WeightedRow const> rows, unsigned char* out) {
  // Adding 0.5 makes the cut to a whole number round to the nearest.
  combineSamples<unsigned char>(rows, size().width, 0.5, out, limited<255>);
}

Data16YResampler::Data16YResampler(RowProviderInterface* input, int height,
                                   Resample::FilterTypes type)
    : range_(*input->dataModel()) {
  connectInput(input);
  start(height, newResampleKernel(type, 1e-6));
}

void Data16YResampler::combineRows(std::span<WeightedRow const> rows,
                                   unsigned char* out) {
  combineIntegers<std::int16_t>(rows, size().width, range_, out);
}

HalfYResampler::HalfYResampler(RowProviderInterface* input, int height,
                               Resample::FilterTypes type) {
  connectInput(input);
  start(height, newResampleKernel(type, 1e-6));
}

void HalfYResampler::combineRows(std::span<WeightedRow const> rows, unsigned char* out) {
  combineBlocks<half>(rows, size().width, 0.0f, out, [](float* sums, half* results) {
    // Half floats end at 65504, and a sum well beyond that would turn into infinity when
    // converted.
    for (int i = 0; i < blockSize; ++i) sums[i] = limitedToHalf(sums[i]);
    floatToHalf(sums, results, blockSize);
  });
}

Data32YResampler::Data32YResampler(RowProviderInterface* input, int height,
                                   Resample::FilterTypes type)
    : range_(*input->dataModel()) {
  connectInput(input);
  start(height, newResampleKernel(type, 1e-6));
}

void Data32YResampler::combineRows(std::span<WeightedRow const> rows,
                                   unsigned char* out) {
  combineIntegers<std::int32_t>(rows, size().width, range_, out);
}

Float32YResampler::Float32YResampler(RowProviderInterface* input, int height,
                                     Resample::FilterTypes type, float const* noData) {
  // Copied, so the pointer isn't needed after construction.
  if (noData) noData_ = *noData;
  connectInput(input);
  start(height, newResampleKernel(type, 1e-10));
}

void Float32YResampler::combineRows(std::span<WeightedRow const> rows,
                                    unsigned char* out) {
  auto* result = reinterpret_cast<float*>(out);
  // Goes sample by sample, not in blocks, because the missing rows can differ from column to
  // column, and with them the weights that count.
  for (int x = 0; x < size().width; ++x)
    *result++ = resampleWithGaps(
        int(rows.size()),
        [&](int k) { return reinterpret_cast<float const*>(rows[k].pixels)[x]; },
        [&](int k) { return rows[k].weight; }, noData_);
}

RgbYResampler::RgbYResampler(RowProviderInterface* input, int height,
                             Resample::FilterTypes type, bool) {
  connectAs(input, RgbModel());
  // Asks the input's own model. Without alpha there, the rows keep the alpha 0 and `combineColors`
  // takes its plain path.
  if (hasAlpha(*input->dataModel())) lookAtAlphas(alphaOfRow<std::uint8_t>);
  start(height, newResampleKernel(type, 1e-4));
}

void RgbYResampler::combineRows(std::span<WeightedRow const> rows, unsigned char* out) {
  combineColors<unsigned char>(rows, size().width, 0.5, out, limited<255>);
}

Rgb5bYResampler::Rgb5bYResampler(RowProviderInterface* input, int height,
                                 Resample::FilterTypes type, bool) {
  // Leaves the object without a window and with a height of 0: not valid, and no rows remaining.
  if (input->dataModel()->dataModelType() != DataModelAttributes::TypeRgb5b) return;
  connectInput(input);
  start(height, newResampleKernel(type, 1e-4));
}

void Rgb5bYResampler::combineRows(std::span<WeightedRow const> rows, unsigned char* out) {
  PackedFields const fields(dataModel()->bitFields());
  auto const word = [&](WeightedRow const& row, int x) {
    return reinterpret_cast<std::uint16_t const*>(row.pixels)[x];
  };
  auto* result = reinterpret_cast<std::uint16_t*>(out);
  for (int x = 0; x < size().width; ++x) {
    unsigned combined = 0;
    for (PackedField const& field : fields.colors) {
      // Rounded to a half after every row, so the order of the rows can affect the result. Between
      // 128 and 256 a half has steps of 0.125.
      half sum = 0.5f;
      for (WeightedRow const& row : rows)
        sum = field.of(word(row, x)) * row.weight + float(sum);
      combined |= field.packed(sum);
    }
    // The single alpha bit is decided by weight, counting 255 where it is set. If it is set in one
    // of two rows of weight 0.5, the sum is 127.5 + 0.5 = 128 and the bit is set; at a weight of
    // 0.4 it is 102.5 and the bit stays clear.
    if (fields.alpha) {
      auto const alpha = [&](WeightedRow const& row) {
        return word(row, x) & fields.alpha ? 255 : 0;
      };
      // Relies on there being at least one row.
      half sum = float(alpha(rows[0]) * double(rows[0].weight) + 0.5);
      for (WeightedRow const& row : rows.subspan(1))
        sum = alpha(row) * row.weight + float(sum);
      if (sum >= 128) combined |= fields.alpha;
    }
    *result++ = std::uint16_t(combined);
  }
}

RgbFloatYResampler::RgbFloatYResampler(RowProviderInterface* input, int height,
                                       Resample::FilterTypes type) {
  connectAs(input, RgbModel32f(RgbModelAttributes::Rgba, DataModelAttributes::OrderBgr));
  start(height, newResampleKernel(type, 1e-8));
}

void RgbFloatYResampler::combineRows(std::span<WeightedRow const> rows,
                                     unsigned char* out) {
  // Each channel is summed by itself, whatever the alpha. The start is a double, so the sums are
  // too, and there is no 0.5 to add as nothing is cut to whole numbers.
  combineSamples<float>(rows, std::int64_t(4) * size().width, 0.0, out, limitedToFloat);
}

RgbHalfYResampler::RgbHalfYResampler(RowProviderInterface* input, int height,
                                     Resample::FilterTypes type) {
  connectAs(input, RgbModel16f(RgbModelAttributes::Rgba, DataModelAttributes::OrderBgr));
  start(height, newResampleKernel(type, 1e-4));
}

void RgbHalfYResampler::combineRows(std::span<WeightedRow const> rows,
                                    unsigned char* out) {
  // Four samples a pixel, converted a block at a time.
  combineBlocks<half>(
      rows, std::int64_t(4) * size().width, 0.0f, out,
      [](float* sums, half* results) { floatToHalf(sums, results, blockSize); });
}

RgbInt16YResampler::RgbInt16YResampler(RowProviderInterface* input, int height,
                                       Resample::FilterTypes type) {
  connectAs(input, RgbModel16i(RgbModelAttributes::Rgba, DataModelAttributes::OrderBgr));
  // Has to come before `start`, which reads rows and looks at their alphas straight away.
  if (hasAlpha(*input->dataModel())) lookAtAlphas(alphaOfRow<std::uint16_t>);
  start(height, newResampleKernel(type, 1e-8));
}

void RgbInt16YResampler::combineRows(std::span<WeightedRow const> rows,
                                     unsigned char* out) {
  // Float sums suffice here: just below 65535 their steps are 1/256, fine enough for the added
  // half to round properly.
  combineColors<std::uint16_t>(rows, size().width, 0.5f, out, limited<65535>);
}

}  // namespace Orvi
