#include <benchmark/benchmark.h>

#include <memory>

#include "core/model/BitonalModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbPaletteModel.h"

using namespace Orvi;

namespace {

constexpr int width = 4096;

/// The same row over and over, of every byte value.
class EndlessRows : public RowProviderInterface {
 public:
  explicit EndlessRows(DataModel const& model) : model_(model.clone()) {}

  void getNextRow(DataBuffer& row) override {
    // Filled once: the buffer stays the conversion's own.
    if (filled_ == row.dataPtr()) return;
    filled_ = row.dataPtr();
    for (int i = 0; i < bytesPerRow(); ++i)
      filled_[i] = static_cast<unsigned char>(i * 37);
  }
  int rowsRemaining() override { return 1; }
  Size size() const override { return {width, 1}; }
  DataModel const* dataModel() const override { return model_.get(); }
  bool hasSpanInfo() const override { return false; }
  bool getNextSpan(int&, int&) override { return false; }
  void restartSpans() override {}
  int numSpans() override { return 1; }
  int bytesPerRow() const override {
    return DataModel::bytesPerRow(width, model_->bitsPerPixel());
  }
  bool isValid() const override { return true; }

 private:
  std::unique_ptr<DataModel> model_;
  unsigned char* filled_ = nullptr;
};

template <typename From, typename To>
void convert(benchmark::State& state, From const& from, To const& to) {
  std::unique_ptr<RowProviderInterface> rows = std::make_unique<EndlessRows>(from);
  rows = convertRows(rows, to);
  DataBuffer row(rows->bytesPerRow());
  for (auto _ : state) {
    rows->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * width);
}

RgbModel const blueFirst(RgbModelAttributes::Rgba, DataModelAttributes::OrderBgr);

BENCHMARK_CAPTURE(convert, RgbToGray, RgbModel(), RgbGrayModel());
BENCHMARK_CAPTURE(convert, RgbToBlueFirst, RgbModel(), blueFirst);
BENCHMARK_CAPTURE(convert, GrayToRgb, RgbGrayModel(), RgbModel());
BENCHMARK_CAPTURE(convert, GrayToBitonal, RgbGrayModel(), BitonalModel());
BENCHMARK_CAPTURE(convert, PaletteToRgb, RgbPaletteModel(256), RgbModel());
BENCHMARK_CAPTURE(convert, PaletteToGray, RgbPaletteModel(256), RgbGrayModel());
BENCHMARK_CAPTURE(convert, BitonalToGray, BitonalModel(), RgbGrayModel());
BENCHMARK_CAPTURE(convert, BitonalToRgb, BitonalModel(), RgbModel());
BENCHMARK_CAPTURE(convert, Gray16ToGray, RgbGrayModel16i(), RgbGrayModel());
BENCHMARK_CAPTURE(convert, Rgb16ToRgb, RgbModel16i(), RgbModel());
BENCHMARK_CAPTURE(convert, Rgb16ToGray, RgbModel16i(), RgbGrayModel());
BENCHMARK_CAPTURE(convert, HalfToDisplay, RgbModel16f(), RgbModel());
BENCHMARK_CAPTURE(convert, FloatToDisplay, RgbModel32f(), RgbModel());
BENCHMARK_CAPTURE(convert, FloatToHalf, RgbModel32f(), RgbModel16f());

}  // namespace
