/*
 * Times the conversion of one row between each pair of pixel models for which convertRows gives a
 * result, with a plain memcpy as the yardstick. SameRow feeds a conversion with noise that fits
 * its model, and convert pulls one row per iteration through the chain. The benchmarks are
 * registered while static objects are initialised, because which pairs exist is found out by
 * trying them.
 */
#include <benchmark/benchmark.h>

#include <cstring>
#include <memory>
#include <string>

#include "core/model/BitonalModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "core/pipeline/WholeRows.h"

using namespace Orvi;

namespace {

constexpr int width = 4096;

/// The same row of noise over and over.
class SameRow : public WholeRows {
 public:
  explicit SameRow(DataModel const& model) : model_(model.clone()) {}

  // Compares addresses, not contents: a buffer is filled when it differs from the last one, so
  // after the first iteration the source costs next to nothing.
  void getNextRow(DataBuffer& row) override {
    // Filled once: the buffer stays the conversion's own.
    if (filled_ == row.dataPtr()) return;
    filled_ = row.dataPtr();
    for (int i = 0; i < bytesPerRow(); ++i) filled_[i] = sampleByte(i);
  }
  // Never runs out, so one chain can serve any number of iterations.
  int rowsRemaining() override { return 1; }
  Size size() const override { return {width, 1}; }
  DataModel const* dataModel() const override { return model_.get(); }

 private:
  /// Floats and halves lie between 0 and 2.
  unsigned char sampleByte(int i) const {
    // On a little-endian machine the last byte of a value holds its sign and exponent. Halves run
    // from 0x3000 = 0.125 to 0x3FFF, just below 2. In floats the 0x80 sets the lowest exponent
    // bit, so they run from 0x3D808080, just above 0.0625, to 0x3FFFFFFF. No infinity or NaN can
    // arise to slow the arithmetic down.
    auto const noise = static_cast<unsigned char>(i * 2654435761u >> 13);
    if (model_->dataType() == DataModelAttributes::DataHalf)
      return i % 2 == 0 ? noise : 0x30 + noise % 16;
    if (model_->dataType() == DataModelAttributes::DataFloat)
      return i % 4 < 3 ? noise | 0x80 : 0x3D + noise % 3;
    return noise;
  }

  std::unique_ptr<DataModel> model_;
  unsigned char* filled_ = nullptr;
};

void convert(benchmark::State& state, DataModel const& from, DataModel const& to) {
  std::unique_ptr<RowProviderInterface> rows = std::make_unique<SameRow>(from);
  // The source is wrapped once, outside the loop, so that setting up the conversion isn't timed.
  rows = convertRows(rows, to);
  DataBuffer row(rows->bytesPerRow());
  for (auto _ : state) {
    rows->getNextRow(row);
    benchmark::DoNotOptimize(row.dataPtr());
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * width);
}

/// What there is to reach: rows of four bytes a pixel.
void copy(benchmark::State& state) {
  std::string const from(4 * width, 'x');
  std::string to(from.size(), ' ');
  for (auto _ : state) {
    std::memcpy(to.data(), from.data(), from.size());
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * width);
}

struct Kind {
  char const* name;
  std::shared_ptr<DataModel const> model;
};

// Model is the concrete type, so the copy keeps the whole object although Kind holds it by its
// base class.
template <typename Model>
Kind kind(char const* name, Model const& model) {
  return {name, std::make_shared<Model>(model)};
}

/// Every conversion that there is.
void registerAll() {
  constexpr auto rgba = RgbModelAttributes::Rgba;
  constexpr auto bgr = DataModelAttributes::OrderBgr;
  // Static because the registered lambdas refer to the elements and run long after registerAll has
  // returned.
  static Kind const kinds[] = {kind("Rgb", RgbModel()),
                               kind("Bgr", RgbModel(rgba, bgr)),
                               kind("Palette", RgbPaletteModel(256)),
                               kind("Gray", RgbGrayModel()),
                               kind("Bitonal", BitonalModel()),
                               kind("Rgb5b", RgbModel5b()),
                               kind("Rgb10", RgbModel10()),
                               kind("Rgb16i", RgbModel16i()),
                               kind("Rgb16f", RgbModel16f()),
                               kind("Rgb32f", RgbModel32f()),
                               kind("Bgr32f", RgbModel32f(rgba, bgr)),
                               kind("Gray16i", RgbGrayModel16i()),
                               kind("Gray16f", RgbGrayModel16f()),
                               kind("Gray32f", RgbGrayModel32f()),
                               kind("Gray32i", RgbGrayModel32i())};
  benchmark::RegisterBenchmark("copy", copy);
  for (Kind const& from : kinds)
    for (Kind const& to : kinds) {
      // This chain only shows whether the conversion exists and is then dropped; convert builds
      // its own. Of 15 * 15 = 225 pairs, those of equal models and those without a conversion are
      // left out.
      std::unique_ptr<RowProviderInterface> rows = std::make_unique<SameRow>(*from.model);
      if (*from.model == *to.model || !convertRows(rows, *to.model)) continue;
      benchmark::RegisterBenchmark((std::string(from.name) + "/" + to.name).c_str(),
                                   [&from, &to](benchmark::State& state) {
                                     convert(state, *from.model, *to.model);
                                   });
    }
}

// The comma lets a call without a result initialise a constant, which runs registerAll before
// main.
[[maybe_unused]] bool const registered = (registerAll(), true);

}  // namespace
