/*
 * Changes the size of rows of pixels through a chain of filters. newResampleFilter picks the model
 * to work in and the kernels that fit it, planStages splits the change into stages, and newStage
 * puts one filter on the chain for each, the last of which delivers the target size. In the fast
 * mode, nearest-neighbour steps or means of blocks take work off the kernels. The overloads for an
 * Image first read the region, reduced where the file offers that, and then go the same way.
 * newScaleFilter makes do with a single nearest-neighbour step.
 */
#include "core/transform/ResampleFilter.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "core/image/ImageRep.h"
#include "core/image/Ink.h"
#include "core/image/Internal.h"
#include "core/model/ColorTable.h"
#include "core/model/ConvertRows.h"
#include "core/model/KnownModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/pipeline/Filtered.h"
#include "core/transform/ApplyAffine.h"
#include "core/transform/BitonalResamplers.h"
#include "core/transform/BlockMean.h"
#include "core/transform/HorizontalResamplers.h"
#include "core/transform/ReadReduced.h"
#include "core/transform/Scale.h"
#include "core/transform/VerticalResamplers.h"

namespace Orvi {

namespace {

/// The resamplers that fit a data model.
enum class Resamplers {
  None,
  Gray,
  Data16,
  Data32,
  Half,
  Float32,
  Rgb,
  Rgb5b,
  RgbInt16,
  RgbHalf,
  RgbFloat,
  Bitonal
};

// Plain data have kernels only for 1 and 8 bits, unsigned 16 bits and floats of 32 bits. The rest
// get None and can change their size by nearest-neighbour steps alone.
Resamplers resamplersOfData(DataModel const& model) {
  switch (model.bitsPerPixel()) {
    case DataModelAttributes::Bits1:
    case DataModelAttributes::Bits8:
      return Resamplers::Gray;
    case DataModelAttributes::Bits16:
      return model.dataType() == DataModelAttributes::DataUnsigned ? Resamplers::Data16
                                                                   : Resamplers::None;
    case DataModelAttributes::Bits32:
      return model.dataType() == DataModelAttributes::DataFloat ? Resamplers::Float32
                                                                : Resamplers::None;
    default:
      return Resamplers::None;
  }
}

Resamplers resamplersOf(DataModel const& model, bool alphaAware) {
  switch (model.dataModelType()) {
    case DataModelAttributes::TypeData:
      return resamplersOfData(model);
    case DataModelAttributes::TypeRgb:
    case DataModelAttributes::TypeRgbPalette:
      return Resamplers::Rgb;
    case DataModelAttributes::TypeRgbGray:
      // As RGBA the alphas of the grey values become pixels.
      return alphaAware && hasTranslucentGray(model) ? Resamplers::Rgb : Resamplers::Gray;
    case DataModelAttributes::TypeBitonal:
      return Resamplers::Bitonal;
    case DataModelAttributes::TypeRgb5b:
      return Resamplers::Rgb5b;
    case DataModelAttributes::TypeRgb16i:
      return Resamplers::RgbInt16;
    case DataModelAttributes::TypeRgb16f:
      return Resamplers::RgbHalf;
    case DataModelAttributes::TypeRgb32f:
      return Resamplers::RgbFloat;
    case DataModelAttributes::TypeRgbGray16i:
      return Resamplers::Data16;
    case DataModelAttributes::TypeRgbGray16f:
      return Resamplers::Half;
    case DataModelAttributes::TypeRgbGray32f:
      return Resamplers::Float32;
    case DataModelAttributes::TypeRgbGray32i:
      return Resamplers::Data32;
    default:
      return Resamplers::None;
  }
}

/// One stage of a size change. Only nearest-neighbour steps take any model.
struct Stage {
  // Width and Height change one axis and keep the other. Both changes the two in one filter and is
  // planned only for bits with ink.
  enum Kind { Nearest, Mean, Width, Height, Both };

  Kind kind;
  Size size;  // delivered
};

/// What spares the kernel most pixels in the fast mode, from a tenth of the size on.
enum class Relief { None, Picks, Means };

/// So many means become a pixel along each axis.
constexpr int meansAcross = 4;

/// Both axes have to get shorter: with one alone the means take longer than the kernel.
/// Hosts round what they show at a tenth of the size.
bool canBeMeans(Size const& from, Size const& target) {
  // The tenth is rounded up: a length of 1005 allows up to 101 pixels. The second condition keeps
  // a block from spanning more than BlockMean::most pixels along the axis, and 64 bits keep the
  // product from overflowing.
  auto const can = [](int length, int wanted) {
    std::int64_t const means = std::int64_t(meansAcross) * wanted;
    return wanted <= (length + 9) / 10 && length <= BlockMean::most * means;
  };
  return can(from.width, target.width) && can(from.height, target.height);
}

/// What the fast mode leaves to nearest-neighbour steps along one axis: `before` and
/// `after` are the extents between which a kernel works. Bits are never picked before it.
void narrowKernelWork(int from, int to, bool isBits, Relief relief, int& before,
                      int& after) {
  double const ratio = double(to) / from;
  // From 1000 to 500 the ratio is 0.5, so picking pixels does the whole axis. With Picks, 10000 to
  // 500 (0.05) is brought to 5000 before the kernel, and 10000 to 200 (0.02) to 2500. Where no
  // case applies, `before` and `after` keep what the caller put in.
  if (!isBits && ratio > 0.38 && ratio < 1.5)
    before = to;
  else if (!isBits && relief == Relief::Picks && ratio < 0.1)
    before = ratio < 0.025 ? from / 4 : from / 2;
  // From 100 to 1600 the kernel delivers 800, and the last stage of the plan doubles that by
  // nearest neighbour.
  if (ratio > 15.0) after = to / 2;
}

bool isSmallChange(int from, int to) { return std::abs(double(to) - from) / from < 0.1; }

/// The size that an input too small for the kernel is enlarged to first, if it is. One
/// that gets smaller never is.
Size enlargedForKernel(Size const& from, Size const& target, Resample::FilterTypes type) {
  if (target.width < from.width && target.height < from.height) return from;
  int const width = 3 * ResampleFilter::minimumInputWidth(from.width, target.width, type);
  int const height =
      3 * ResampleFilter::minimumInputWidth(from.height, target.height, type);
  if (from.width >= width && from.height >= height) return from;
  // If the height has to be 12 and the target is 400 x 200, `fitting` is 24: an input of 10 x 5
  // becomes 24 x 12, in the proportions of the target. The width isn't enlarged beyond that of the
  // target.
  double const fitting = height * (double(target.width) / target.height);
  // An axis that is long enough keeps its pixels.
  return Size(std::max(from.width, int(std::min(fitting, double(target.width)))),
              std::max(from.height, height));
}

std::vector<Stage> planStages(Size const& from, Size const& target,
                              Resample::FilterTypes type, bool fast, Relief relief,
                              bool isBits, bool hasInk) {
  Stage const nearest{Stage::Nearest, target};
  if (from.width <= 3 || from.height <= 3 || type == Resample::NearestNeighbor)
    return {nearest};

  std::vector<Stage> stages;
  Size current = from;
  auto const add = [&](Stage::Kind kind, Size const& size) {
    stages.push_back({kind, size});
    current = size;
  };
  // While `current` is what the stages planned so far deliver, this is what the kernels have to
  // reach. It falls short of the target where narrowKernelWork leaves a final enlargement.
  Size resampled = target;
  if (fast) {
    // Both axes must change by less than a tenth: 1000 x 1000 to 1050 x 950 is only picked, but to
    // 1050 x 500 it goes on.
    if (isSmallChange(from.width, target.width) &&
        isSmallChange(from.height, target.height))
      return {nearest};
    Size const enlarged = enlargedForKernel(from, target, type);
    if (enlarged != from) {
      if (target.width < 100 || target.height < 100) return {nearest};
      add(Stage::Nearest, enlarged);
    }
    Size before = current;
    narrowKernelWork(current.width, target.width, isBits, relief, before.width,
                     resampled.width);
    narrowKernelWork(current.height, target.height, isBits, relief, before.height,
                     resampled.height);
    if (before != current) add(Stage::Nearest, before);
    // Picks alone can reach the target, as from 1000 x 1000 to 500 x 500 when the pixels aren't
    // bits. No kernel runs then.
    if (current == target) return stages;
    // With Means, 8000 x 6000 to 200 x 150 first becomes 800 x 600 means. The width stage makes
    // 200 x 600 of them and the height stage 200 x 150.
    if (relief == Relief::Means)
      add(Stage::Mean, Size(meansAcross * target.width, meansAcross * target.height));
  }

  bool const changesWidth = target.width != from.width;
  bool const changesHeight = target.height != from.height;
  bool const heightFirst = current.width < resampled.width && !hasInk;
  if (hasInk && changesWidth && changesHeight) {
    add(Stage::Both, resampled);
  } else {
    // The narrower rows are, the less there is to do for the height.
    if (changesHeight && heightFirst)
      add(Stage::Height, Size(current.width, resampled.height));
    if (changesWidth) add(Stage::Width, Size(resampled.width, current.height));
    if (changesHeight && !heightFirst)
      add(Stage::Height, Size(current.width, resampled.height));
  }
  if (current != target) add(Stage::Nearest, target);
  return stages;
}

// What the stages need besides their size. `ink` matters to nearest-neighbour steps only, `noData`
// to Float32, and `alphaAware` to Rgb and Rgb5b.
struct Options {
  Resample::FilterTypes type;
  bool alphaAware;
  float const* noData;
  Ink ink;
};

// newStage deals with the other kinds first, so what isn't Width is Height here. `more` holds the
// further arguments that some kernels take.
template <typename X, typename Y, typename... More>
RowProviderInterface* newResampler(RowProviderInterface* input, Stage const& stage,
                                   Options const& options, More... more) {
  if (stage.kind == Stage::Width)
    return new X(input, stage.size.width, options.type, more...);
  return new Y(input, stage.size.height, options.type, more...);
}

RowProviderInterface* newStage(RowProviderInterface* input, Stage const& stage,
                               Resamplers resamplers, Options const& options) {
  if (stage.kind == Stage::Nearest) return new Scale(input, stage.size, options.ink);
  // Means are planned only for opaque pixels with the Gray or Rgb kernels, so these two models are
  // enough.
  if (stage.kind == Stage::Mean)
    return resamplers == Resamplers::Gray
               ? new BlockMean(input, stage.size, RgbGrayModel())
               : new BlockMean(input, stage.size, RgbModel());
  if (stage.kind == Stage::Both)
    return new BitonalResampler(input, stage.size, Resample::Flat);
  switch (resamplers) {
    // newResampleFilter refuses plans that need a kernel when there is none, so its chains don't
    // get here.
    case Resamplers::None:
      break;
    case Resamplers::Gray:
      return newResampler<GrayXResampler, GrayYResampler>(input, stage, options);
    case Resamplers::Data16:
      return newResampler<Data16XResampler, Data16YResampler>(input, stage, options);
    case Resamplers::Data32:
      return newResampler<Data32XResampler, Data32YResampler>(input, stage, options);
    case Resamplers::Half:
      return newResampler<HalfXResampler, HalfYResampler>(input, stage, options);
    case Resamplers::Float32:
      return newResampler<Float32XResampler, Float32YResampler>(input, stage, options,
                                                                options.noData);
    case Resamplers::Rgb:
      return newResampler<RgbXResampler, RgbYResampler>(input, stage, options,
                                                        options.alphaAware);
    case Resamplers::Rgb5b:
      return newResampler<Rgb5bXResampler, Rgb5bYResampler>(input, stage, options,
                                                            options.alphaAware);
    case Resamplers::RgbInt16:
      return newResampler<RgbInt16XResampler, RgbInt16YResampler>(input, stage, options);
    case Resamplers::RgbHalf:
      return newResampler<RgbHalfXResampler, RgbHalfYResampler>(input, stage, options);
    case Resamplers::RgbFloat:
      return newResampler<RgbFloatXResampler, RgbFloatYResampler>(input, stage, options);
    // The kernels for bits run as Flat whatever type was asked for, just as the stage for both
    // axes does.
    case Resamplers::Bitonal:
      return newResampler<BitonalXResampler, BitonalYResampler>(
          input, stage, Options{Resample::Flat, false, nullptr, Ink::Dark});
  }
  return input;
}

bool isEmpty(Size const& size) { return size.width < 1 || size.height < 1; }

// Null for a null image and also for one without valid contents, so callers have one case to
// check.
ImageRep const* imageIn(Image const* image) {
  ImageRep const* const rep = image ? Internal::getRep(image) : nullptr;
  return rep && rep->isValid() ? rep : nullptr;
}

/// What `makeFilter` builds on the region, which is read at a reduced resolution where
/// the image's file has one. Null when there is no image.
template <typename MakeFilter>
RowProviderInterface* resizedRegion(Image const* image, Size const& size,
                                    Offset const& offset, Size const& target,
                                    MakeFilter makeFilter) {
  ImageRep const* const rep = imageIn(image);
  if (!rep) return nullptr;
  // Reduced rows can have another size than the region, so `makeFilter` must go by the size of its
  // input and not by `size`.
  auto rows = readReduced(*rep, size, offset, target);
  if (!rows) rows.reset(rep->read(size, offset));
  return filtered(rows, makeFilter).release();
}

}  // namespace

// The limit itself is still allowed: 10000 x 10000 pixels aren't thinned out, 10001 x 10000 are.
// Rgb5b is at any size.
bool isThinnedOut(DataModel const& model, Size const& image) {
  // The lines of the largest are wide. Packed colours add up in halves: the sums of many
  // would take long and go wrong.
  return std::int64_t(image.width) * image.height > 100'000'000 ||
         model.dataModelType() == DataModelAttributes::TypeRgb5b;
}

RowProviderInterface* newResampleFilter(RowProviderInterface* input, Size const& target,
                                        Resample::FilterTypes type, bool fast,
                                        bool alphaAware, bool keepDataModel,
                                        ImagePixel const* noData) {
  return newResampleFilter(input, target, type, fast, alphaAware, keepDataModel, noData,
                           Ink::Dark);
}

RowProviderInterface* newResampleFilter(RowProviderInterface* input, Size const& target,
                                        Resample::FilterTypes type, bool fast,
                                        bool alphaAware, bool keepDataModel,
                                        ImagePixel const* noData, Ink ink,
                                        Size const& whole) {
  DataModel const& model = *input->dataModel();
  // Only the kernels for floats of 32 bits take a value for missing data, so with any other model
  // it is refused.
  if (noData && resamplersOf(model, false) != Resamplers::Float32) return nullptr;
  Size const from = input->size();
  // Here the caller gets its own input back, not a new filter. This comes before the check for
  // emptiness, so an empty input with an equal target is returned too.
  if (from == target) return input;
  if (isEmpty(from) || isEmpty(target)) return nullptr;

  auto const known = keepDataModel ? nullptr : knownModelFor(model);
  DataModel const& given = known ? *known : model;
  // The kernel for bits keeps dark lines dark. Nothing else needs it, nor what grows.
  auto const* const bits = dynamic_cast<BitonalModel const*>(&given);
  // Ink needs both axes to shrink or stay. Once one of them grows, bits are resampled as their
  // mixture if there is one.
  bool const hasInk = bits && ink == Ink::Dark && target.width <= from.width &&
                      target.height <= from.height;
  auto const mixture = bits && !hasInk ? mixtureOf(*bits) : nullptr;
  // The kernel for bits doesn't fit their mixture. This one is the nearest to it.
  if (mixture && type == Resample::Flat) type = Resample::Triangle;
  DataModel const& resampled = mixture ? *mixture : given;
  Resamplers const resamplers = resamplersOf(resampled, alphaAware);
  // What a client's own colours hide is known only when they are converted.
  bool const isOpaque =
      !known && (resamplers == Resamplers::Gray || resamplers == Resamplers::Rgb) &&
      !isTransparent(resampled);
  // A region counts with the size of its whole image. One of 1000 x 1000 from an image of 20000 x
  // 20000 is judged by 400 million pixels, so it gets the relief for large images although it is
  // small itself.
  Size const image(std::max(from.width, whole.width),
                   std::max(from.height, whole.height));
  // Where means of blocks are enough, drawings of A0 keep their thin lines.
  bool const hasMeans = isOpaque && canBeMeans(from, target) &&
                        std::int64_t(image.width) * image.height <= 500'000'000;
  Relief const relief = hasMeans                         ? Relief::Means
                        : isThinnedOut(resampled, image) ? Relief::Picks
                                                         : Relief::None;
  std::vector<Stage> const stages =
      planStages(from, target, type, fast, relief, bits != nullptr, hasInk);
  // Nearest-neighbour stages work with any model. Only when another stage is planned does a lack
  // of kernels matter, and only then are bits converted to their mixture.
  bool const resamples =
      std::any_of(stages.begin(), stages.end(),
                  [](Stage const& stage) { return stage.kind != Stage::Nearest; });
  if (resamples && resamplers == Resamplers::None) return nullptr;
  if (resamples && resamplers == Resamplers::Gray &&
      !canConvertRows(resampled, RgbGrayModel()))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);

  // From here on the chain owns the input. All refusals, the exception included, come before this
  // line and leave the input with the caller; a new check belongs above it too.
  std::unique_ptr<RowProviderInterface> chain(input);
  if (known) chain.reset(convertIfNeeded(chain.release()));
  if (resamples && mixture) chain = convertRows(chain, *mixture);
  float const missing = noData ? noData->as<float>() : 0;
  Options const options{type, alphaAware, noData ? &missing : nullptr, ink};
  // Each filter reads from the one before it, so the stages have to be added in the order of the
  // plan.
  for (Stage const& stage : stages)
    chain.reset(newStage(chain.release(), stage, resamplers, options));
  return chain.release();
}

RowProviderInterface* newResampleFilter(Image const* image, Size const& regionSize,
                                        Offset const& regionOffset,
                                        Resample::FilterTypes type, bool fast,
                                        bool alphaAware, Size const& target) {
  return resizedRegion(
      image, regionSize, regionOffset, target, [&](RowProviderInterface* input) {
        // The ink is chosen by the size that was really read, which can be smaller than the region
        // when the file offered a reduced one.
        return newResampleFilter(input, target, type, fast, alphaAware, false, nullptr,
                                 inkFor(*imageIn(image), input->size(), target),
                                 imageIn(image)->size());
      });
}

RowProviderInterface* newScaleFilter(RowProviderInterface* input, Size const& target) {
  return newScaleFilter(input, target, Ink::Dark);
}

RowProviderInterface* newScaleFilter(RowProviderInterface* input, Size const& target,
                                     Ink ink) {
  if (input->size() == target) return input;
  // On null the input has not been handed on and still belongs to the caller.
  if (isEmpty(input->size()) || isEmpty(target) || !input->isValid()) return nullptr;
  return new Scale(input, target, ink);
}

RowProviderInterface* newScaleFilter(Image const* image, Size const& regionSize,
                                     Offset const& regionOffset, Size const& target) {
  return resizedRegion(
      image, regionSize, regionOffset, target, [&](RowProviderInterface* input) {
        return newScaleFilter(input, target,
                              inkFor(*imageIn(image), input->size(), target));
      });
}

RowProviderInterface* newScaleFilter(Image const* image, Size const& target) {
  // The image is checked here already because its size is needed before the other overload can
  // check it.
  ImageRep const* const rep = imageIn(image);
  return rep ? newScaleFilter(image, rep->size(), Offset(0, 0), target) : nullptr;
}

}  // namespace Orvi
