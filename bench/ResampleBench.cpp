#include <benchmark/benchmark.h>

#include <cstring>
#include <memory>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/transform/ResampleFilter.h"

// A whole picture of 4000 x 4000 pixels brought to another size. Arguments: the size in
// percent, the kernel. Items are input pixels, or output pixels where there are more.

namespace {

using namespace Orvi;

constexpr int edge = 4000;

/// A few rows over and over, as fast as memory gives them.
class Rows : public RowProviderInterface {
 public:
  explicit Rows(DataModel const& model) : model_(model.clone()) {
    bool const bitonal = model.dataModelType() == DataModelAttributes::TypeBitonal;
    bool const floats = model.dataType() == DataModelAttributes::DataFloat;
    for (std::size_t i = 0; i < pixels_.size(); ++i) {
      unsigned const noise = unsigned(i) * 2654435761u >> 13;
      pixels_[i] = !bitonal ? noise & 0x3F : noise % 16 == 0 ? 0x18 : 0;
      if (floats && i % 4 == 3) pixels_[i] = 0x40;
    }
  }

  void getNextRow(DataBuffer& row) override {
    std::memcpy(row.dataPtr(), &pixels_[remaining_-- % 8 * 1024], bytesPerRow());
  }
  int rowsRemaining() override { return remaining_; }
  Size size() const override { return Size(edge, edge); }
  DataModel const* dataModel() const override { return model_.get(); }
  bool hasSpanInfo() const override { return false; }
  bool getNextSpan(int&, int&) override { return false; }
  void restartSpans() override {}
  int numSpans() override { return 1; }
  int bytesPerRow() const override {
    return DataModel::bytesPerRow(edge, model_->bitsPerPixel());
  }
  bool isValid() const override { return true; }

 private:
  std::unique_ptr<DataModel> model_;
  std::vector<unsigned char> pixels_ = std::vector<unsigned char>(edge * 16 + 8192);
  int remaining_ = edge;
};

template <typename Model>
void resample(benchmark::State& state) {
  int const to = int(edge * state.range(0) / 100);
  for (auto _ : state) {
    std::unique_ptr<RowProviderInterface> const chain(newResampleFilter(
        new Rows(Model()), Size(to, to), Resample::FilterTypes(state.range(1)), false,
        false, false, nullptr));
    DataBuffer row(chain->bytesPerRow());
    while (chain->rowsRemaining()) chain->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
  }
  auto const most = std::max(edge, to);
  state.SetItemsProcessed(state.iterations() * most * most);
}

void sizesAndKernels(benchmark::internal::Benchmark* benchmark) {
  benchmark->Unit(benchmark::kMillisecond);
  for (int percent : {10, 50, 200})
    for (int kernel : {Resample::NearestNeighbor, Resample::Triangle, Resample::Lanczos3})
      benchmark->Args({percent, kernel});
}

BENCHMARK_TEMPLATE(resample, RgbModel)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbGrayModel)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbGrayModel16i)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbGrayModel32f)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, RgbModel16f)->Apply(sizesAndKernels);
BENCHMARK_TEMPLATE(resample, BitonalModel)->Apply(sizesAndKernels);

}  // namespace
