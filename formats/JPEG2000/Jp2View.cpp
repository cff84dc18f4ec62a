#include "formats/JPEG2000/Jp2View.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"

namespace {

/// Where the samples of a reduction that stand for `count` pixels from `start` on begin
/// and end, between `lowest` and `end`. There are at least `outputs` of them.
std::pair<std::int64_t, std::int64_t> reducedRun(std::int64_t start, std::int64_t count,
                                                 int reduction, std::int64_t outputs,
                                                 std::int64_t lowest, std::int64_t end) {
  std::int64_t const step = std::int64_t{1} << reduction;
  std::int64_t const samples =
      std::min(std::max((count + step / 2) / step, outputs), end - lowest);
  // A sample is centred on the first of the pixels that it stands for.
  std::int64_t const first = std::clamp((start + step - 1) / step, lowest, end - samples);
  return {first, first + samples};
}

}  // namespace

Jp2View::Reach::Reach(std::int64_t index, std::int64_t samples, std::int64_t outputs) {
  if (samples <= outputs) {
    first = last = (2 * index + 1) * samples / (2 * outputs);
    firstWeight = lastWeight = total = 1;
    return;
  }
  // In steps of which a sample has `outputs`.
  std::int64_t const start = index * samples, end = start + samples;
  first = start / outputs;
  last = (end - 1) / outputs;
  auto const share = [outputs](std::int64_t steps) {
    return static_cast<float>(steps) / static_cast<float>(outputs);
  };
  firstWeight = share((first + 1) * outputs - start);
  lastWeight = share(end - last * outputs);
  total = share(samples);
}

std::unique_ptr<Jp2View> Jp2View::open(std::unique_ptr<Jp2Source> source,
                                       Jp2Embedding const& embedding) {
  auto image = Jp2Image::open(std::move(source), embedding);
  return image ? std::make_unique<Jp2View>(std::move(image)) : nullptr;
}

Jp2View::Jp2View(std::shared_ptr<Jp2Image const> image)
    : image_(std::move(image)),
      rows_(image_->codeStream(), image_->bands(), image_->convertsYcc(),
            image_->samples()) {}

bool Jp2View::setView(std::span<int const> bands, Area const& area, Orvi::Size output) {
  nextLine_ = 0;
  if (!bands.empty() && std::ranges::equal(bands, viewBands_) && area == area_ &&
      output == output_)
    return true;
  viewBands_.clear();
  auto const isKnown = [this](int band) { return band >= 0 && band < numBands(); };
  if (bands.empty() || !std::ranges::all_of(bands, isKnown) || area.left < 0 ||
      area.top < 0 || area.right < area.left || area.bottom < area.top ||
      area.right >= size().width || area.bottom >= size().height || output.width < 1 ||
      output.height < 1)
    return false;
  viewBands_.assign(bands.begin(), bands.end());
  area_ = area;
  output_ = output;
  chooseWindow();

  columns_.clear();
  if (window_.width() != output.width || window_.height() != output.height)
    for (int x = 0; x < output.width; ++x)
      columns_.emplace_back(x, window_.width(), output.width);
  return true;
}

void Jp2View::chooseWindow() {
  image_->findTiles();
  Jp2CodeStream const& codeStream = image_->codeStream();
  Jp2Rect const image = codeStream.image();
  Jp2Rect const size{0, 0, area_.right - area_.left + 1, area_.bottom - area_.top + 1};
  auto const isEnough = [this](Jp2Rect const& samples) {
    return samples.width() >= output_.width && samples.height() >= output_.height;
  };
  // The wavelet mixes neighbours, which is no way to treat indices.
  bool const hasPalette = std::ranges::any_of(
      image_->bands(), [](Jp2Boxes::Band const& band) { return !band.palette.empty(); });
  // A single pixel is enough at any reduction, but stops being the area's own.
  auto const isWithinArea = [&](int reduction) {
    return std::int64_t{1} << reduction < 2 * std::min(size.width(), size.height());
  };
  int reduction = hasPalette ? 0 : codeStream.strongestReduction();
  while (reduction > 0 &&
         !(isWithinArea(reduction) && isEnough(size.reduced(reduction)) &&
           isEnough(image.reduced(reduction))))
    --reduction;

  Jp2Rect const all = image.reduced(reduction);
  std::tie(window_.left, window_.right) = reducedRun(
      image.left + area_.left, size.width(), reduction,
      std::min<std::int64_t>(output_.width, size.width()), all.left, all.right);
  std::tie(window_.top, window_.bottom) = reducedRun(
      image.top + area_.top, size.height(), reduction,
      std::min<std::int64_t>(output_.height, size.height()), all.top, all.bottom);
  rows_.setWindow(viewBands_, reduction, window_);
}

bool Jp2View::readLine(std::span<std::uint8_t* const> lines) {
  if (viewBands_.empty() || lines.size() != viewBands_.size() || nextLine_ < 0 ||
      nextLine_ >= output_.height)
    return false;
  int const line = nextLine_++;
  try {
    if (!columns_.empty())
      scaleLine(line, lines);
    else
      for (std::size_t i = 0; i < lines.size(); ++i)
        rows_.copyRow(window_.top + line, viewBands_[i], lines[i]);
    return true;
  } catch (Orvi::ORVIException* damage) {
    delete damage;
    for (std::uint8_t* const cleared : lines) std::fill_n(cleared, output_.width, 0);
    return false;
  }
}

void Jp2View::scaleLine(int line, std::span<std::uint8_t* const> lines) {
  std::size_t const width = window_.width();
  windowRow_.resize(width);
  sums_.assign(width * lines.size(), 0);
  Reach const rows(line, window_.height(), output_.height);
  for (std::int64_t y = rows.first; y <= rows.last; ++y)
    for (std::size_t i = 0; i < lines.size(); ++i) {
      rows_.copyRow(window_.top + y, viewBands_[i], windowRow_.data());
      float const weight = rows.weightOf(y);
      float* const sums = &sums_[i * width];
      std::transform(
          windowRow_.begin(), windowRow_.end(), sums, sums,
          [weight](std::uint8_t sample, float sum) { return sum + weight * sample; });
    }

  float const scale = 1 / (rows.total * columns_.front().total);
  for (std::size_t i = 0; i < lines.size(); ++i) {
    float const* const sums = &sums_[i * width];
    std::ranges::transform(columns_, lines[i], [=](Reach const& reach) {
      float sum = 0;
      for (std::int64_t x = reach.first; x <= reach.last; ++x)
        sum += reach.weightOf(x) * sums[x];
      return static_cast<std::uint8_t>(std::min(sum * scale + 0.5f, 255.0f));
    });
  }
}

bool Jp2View::readLineRgba(std::uint8_t* pixels) {
  if (viewBands_.size() != 3) return false;
  std::size_t const width = output_.width;
  colourLines_.resize(3 * width);
  std::uint8_t* const lines[] = {&colourLines_[0], &colourLines_[width],
                                 &colourLines_[2 * width]};
  if (!readLine(lines)) {
    std::fill_n(pixels, 4 * width, 0);
    return false;
  }
  auto const [red, green, blue] = lines;
  for (std::size_t x = 0; x < width; ++x)
    CodecSupport::storeLittle<std::uint32_t>(
        pixels + 4 * x, red[x] | green[x] << 8 | blue[x] << 16 | 0xff000000);
  return true;
}
